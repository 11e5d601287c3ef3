#pragma once

#include "core/event.h"
#include "dsp/plugin.h"
#include "values/parameters/parameter_factory.h"

#include <memory>

// The connection to one effect module, which it makes, owns and drives through the module's function.
class YPluginHost {
public:
    explicit YPluginHost(YPlugin::Interface& function) : function_(function) {}
    YPluginHost(const YPluginHost&) = delete;
    YPluginHost& operator=(const YPluginHost&) = delete;
    ~YPluginHost();

    // False when the module could not be made.
    bool Start();
    YPlugin* GetPlugin() const;

    // From the parameter panel that shows the module; the editor means something to both of them.
    void NotifyEditorOpened(void* editor);
    void NotifyEditorClosed(void* editor);
    bool IsEditorOpen() const { return isEditorOpen_; }

    // The module has changed by itself. Posted to the editor's thread: hosts load settings on others.
    YEvent<YOnNotifyParams> OnModuleChange;
    YParameterMap parameters;            // what the plug-in made of the module's descriptions
    YParameterControls* panel = nullptr; // while it shows the module
    YString name;

private:
    static intptr_t HandleRequest(void* host, int request, const YCallbackArgs& arguments);

    YPlugin::Interface& function_;
    void* module_ = nullptr;
    bool isEditorOpen_ = false;
};

class YAudioEffectPluginHost : public YPluginHost {
public:
    using YPluginHost::YPluginHost;
    YAudioEffectPlugin& GetEffect() const { return static_cast<YAudioEffectPlugin&>(*GetPlugin()); }
};

// Makes modules. Throws "Error creating plugin." when it can't.
class YPluginSystem {
public:
    static std::unique_ptr<YAudioEffectPluginHost> LoadPlugin(YPlugin::Interface* function, const YString& name);
};
