/*
 * Makes an effect module through the module's one function, keeps the handle that it answers, and
 * sends later requests with it, down to the one that deletes the module. The other way, the module
 * calls HandleRequest with the host pointer that Start gave it, and this becomes a posted event.
 * Start has to succeed before the other methods are of use; LoadPlugin sees to that.
 */
#include "plugin/effect_host.h"

#include "core/format.h"

YPluginHost::~YPluginHost()
{
    // Null when Start has failed, as when LoadPlugin drops the host before it throws: then there
    // is nothing to delete.
    if (module_)
        function_(module_, YPlugin::RequestDelete, {});
}

bool YPluginHost::Start()
{
    const auto callback = reinterpret_cast<const void*>(&HandleRequest);
    module_ = reinterpret_cast<void*>(function_(nullptr, YPlugin::RequestSetHost, YCallbackArgs(this, callback)));
    return module_ != nullptr;
}

YPlugin* YPluginHost::GetPlugin() const
{
    return reinterpret_cast<YPlugin*>(function_(module_, YPlugin::RequestObject, {}));
}

void YPluginHost::NotifyEditorOpened(void* editor)
{
    isEditorOpen_ = true;
    function_(module_, YPlugin::RequestOpenEditor, YCallbackArgs(editor));
}

void YPluginHost::NotifyEditorClosed(void* editor)
{
    isEditorOpen_ = false;
    function_(module_, YPlugin::RequestCloseEditor, YCallbackArgs(editor));
}

intptr_t YPluginHost::HandleRequest(void* host, int request, const YCallbackArgs&)
{
    if (request < YPlugin::HostSettingsChanged || request > YPlugin::LastHostRequest)
        return -1;
    auto& event = static_cast<YPluginHost*>(host)->OnModuleChange;
    if (event.HasHandlers())
        event.Post(YEventProcessor::Global(), {host});
    return 0;
}

std::unique_ptr<YAudioEffectPluginHost> YPluginSystem::LoadPlugin(YPlugin::Interface* function, const YString& name)
{
    if (function) {
        auto host = std::make_unique<YAudioEffectPluginHost>(*function);
        if (host->Start()) {
            host->name = name;
            function(host->GetPlugin(), YPlugin::RequestLoaded, {});
            return host;
        }
    }
    throw YException(Translate("Error creating plugin."));
}
