/*
 * Drives a plug-in's editor through either of two interfaces, so that a test can work with a Form
 * and not care which. A form is constructed from a library path, opened on a window, kept alive by
 * regular calls of Idle, and closed. Requests of the plug-in come back through resize and changes.
 * What goes wrong ends the process through Expect, so callers have no errors to handle.
 */
#pragma once

#include "hosts/player/vst2_instance.h"
#include "platform/vst3/pointer.h"

#include <array>
#include <atomic>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <dlfcn.h>
#include <functional>
#include <random>
#include <string>
#include <thread>

// Leaves by _Exit, without destructors or exit handlers, so it also works from the sound thread
// and while the plug-in is in the middle of a call.
inline void Expect(bool condition, const std::string& what)
{
    if (condition)
        return;
    std::fprintf(stderr, "not so: %s\n", what.c_str());
    std::_Exit(1);
}

// One instance of the plug-in, as one of the interfaces gives it. It unloads the library when it goes.
class Form {
public:
    virtual ~Form() = default;
    virtual void Open(uintptr_t window) = 0;
    virtual void Idle() = 0;
    virtual void Close() = 0;
    // A virtual key, as both interfaces count them, down and up. Answers whether the plug-in used it.
    virtual bool PressKey(int16_t key) = 0;
    // The plug-in wants its window to be so large.
    std::function<void(int width, int height)> resize = [](int, int) {};
    // Atomic because the sound thread may be inside the plug-in while a test reads it.
    std::atomic<int> changes = 0; // that the host was told of
};

class VST2Form final : public Form {
public:
    explicit VST2Form(const char* path) : instance_(path)
    {
        // Both callbacks hold this, and resize is looked up at each call, so a test can replace it
        // after construction.
        instance_.onAutomation = [this] { ++changes; };
        instance_.onResize = [this](int width, int height) { resize(width, height); };
    }

    void Open(uintptr_t window) override
    {
        // The plug-in points this at its own rectangle. The window gets its size before the editor
        // opens in it.
        vst2::EditorRectangle* size = nullptr;
        Expect(instance_.Dispatch(vst2::GetEditorRectangle, 0, 0, &size) == 1 && size->right > 100, "it has a size");
        resize(size->right, size->bottom);
        Expect(instance_.Dispatch(vst2::OpenEditor, 0, 0, reinterpret_cast<void*>(window)) == 1, "it opens");
    }
    void Idle() override { instance_.Dispatch(vst2::EditorIdle); }
    void Close() override { instance_.Dispatch(vst2::CloseEditor); }
    bool PressKey(int16_t key) override
    {
        const bool isUsed = instance_.Dispatch(vst2::KeyDown, 0, key) == 1;
        // The key must come up even when its press was not used. With isUsed first, the && would
        // skip that call.
        return (instance_.Dispatch(vst2::KeyUp, 0, key) == 1) && isUsed;
    }

    VST2Instance& GetInstance() { return instance_; }

    // Noise, at its pace, until the instance goes.
    void Play()
    {
        // Rate and block size are set before the plug-in becomes active, and only then does the
        // thread start to call Process.
        instance_.Dispatch(vst2::SetSampleRate, 0, 0, nullptr, 48000);
        instance_.Dispatch(vst2::SetBlockSize, 0, BlockLength);
        instance_.Dispatch(vst2::SetActive, 0, 1);
        sound_ = std::jthread([this](const std::stop_token& stop) { PlayUntil(stop); });
    }

private:
    static constexpr int BlockLength = 512;

    void PlayUntil(const std::stop_token& stop)
    {
        std::array<std::array<float, BlockLength>, 2> in;
        std::array<std::array<float, BlockLength>, 2> out;
        // The default seed gives the same noise in each run. Its values stay below 2^31, so the
        // samples lie between -0.5 and 0.5.
        std::minstd_rand noise;
        while (!stop.stop_requested()) {
            for (auto& channel : in) {
                for (float& sample : channel)
                    sample = static_cast<float>(noise()) / 2147483648.0F - 0.5F;
            }
            float* inputs[] = {in[0].data(), in[1].data()};
            float* outputs[] = {out[0].data(), out[1].data()};
            instance_.Process(inputs, outputs, BlockLength);
            for (const auto& channel : out) {
                for (const float sample : channel)
                    Expect(std::isfinite(sample), "the sound is sound");
            }
            // 512 samples at 48000 a second last 10.7 milliseconds, so this comes close to real
            // time.
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
    }

    VST2Instance instance_;
    // Declared after the instance and therefore destroyed first: its destructor asks the loop to
    // stop and waits for it, while the instance still exists.
    std::jthread sound_;
};

// Plays the host for one component: it is itself the frame of the view and the run loop. The
// counts returned by addRef and release are fixed, since these objects live as long as the form
// and the plug-in never deletes them.
class VST3Form final : public Form, private vst3::IPlugFrame, private vst3::IRunLoop {
    struct Handler final : vst3::IComponentHandler, vst3::IComponentHandler2 {
        explicit Handler(Form& owner) : form(owner) {}
        vst3::Result queryInterface(const uint8_t* identifier, void** object) override
        {
            // The cast matters, as each of the two bases has its own function table and the caller
            // needs the right one.
            const bool isKnown = vst3::IsSame(identifier, vst3::IComponentHandler2::Identifier);
            *object = isKnown ? static_cast<vst3::IComponentHandler2*>(this) : nullptr;
            return isKnown ? vst3::Ok : vst3::NoInterface;
        }
        uint32_t addRef() override { return 1; }
        uint32_t release() override { return 1; }
        vst3::Result beginEdit(uint32_t) override { return vst3::Ok; }
        vst3::Result performEdit(uint32_t, double) override { return vst3::Ok; }
        vst3::Result endEdit(uint32_t) override { return vst3::Ok; }
        vst3::Result restartComponent(int32_t) override { return vst3::Ok; }
        vst3::Result setDirty(uint8_t on) override
        {
            // Counts only calls that set the mark; with 0 nothing is added. Parameter edits do not
            // count here.
            form.changes += on;
            return vst3::Ok;
        }
        vst3::Result requestOpenEditor(const char*) override { return vst3::NotImplemented; }
        vst3::Result startGroupEdit() override { return vst3::Ok; }
        vst3::Result finishGroupEdit() override { return vst3::Ok; }
        Form& form;
    };

public:
    explicit VST3Form(const char* path) : library_(dlopen(path, RTLD_NOW | RTLD_LOCAL))
    {
        Expect(library_, "the library loads");
        auto* const factory = reinterpret_cast<vst3::IPluginFactory* (*)()>(dlsym(library_, "GetPluginFactory"))();
        vst3::ClassInfo info{};
        // Takes the first class of the factory for the component.
        factory->getClassInfo(0, &info);
        void* object = nullptr;
        factory->createInstance(info.identifier, vst3::IComponent::Identifier, &object);
        factory->release();
        component_ = static_cast<vst3::IComponent*>(object);
        Expect(component_ && component_->initialize(nullptr) == vst3::Ok, "there is an instance");
        // The controller is asked of the component itself, after initialize has succeeded.
        vst3::Pointer<vst3::IEditController>::Ask(component_)->setComponentHandler(&handler_);
    }
    ~VST3Form() override
    {
        // A form may go while still open. The library must be closed last, because the code of the
        // view and the component lies in it.
        if (view_)
            view_->release();
        component_->terminate();
        component_->release();
        dlclose(library_);
    }

    void Open(uintptr_t window) override
    {
        const auto controller = vst3::Pointer<vst3::IEditController>::Ask(component_);
        view_ = controller->createView("editor");
        Expect(view_, "there is a view");
        vst3::ViewRect size{};
        Expect(view_->getSize(&size) == vst3::Ok && size.right > 100, "it has a size");
        resize(size.right, size.bottom);
        // The frame has to be known before attached, since the plug-in gets the run loop from it
        // to register its timer.
        view_->setFrame(this);
        Expect(view_->attached(reinterpret_cast<void*>(window), "X11EmbedWindowID") == vst3::Ok, "it opens");
    }
    void Idle() override
    {
        // The timer has no clock of its own; it ticks once per call, whatever interval was asked
        // for.
        if (timer_)
            timer_->onTimer();
    }
    void Close() override
    {
        view_->removed();
        view_->release();
        view_ = nullptr;
        // Removing the view must have unregistered the timer, or Idle would call into a deleted
        // object.
        Expect(!timer_, "the timer is gone");
    }
    bool PressKey(int16_t key) override
    {
        const bool isUsed = view_->onKeyDown(0, key, 0) == vst3::Ok;
        return (view_->onKeyUp(0, key, 0) == vst3::Ok) && isUsed;
    }

private:
    vst3::Result queryInterface(const uint8_t* identifier, void** object) override
    {
        *object = vst3::IsSame(identifier, vst3::IRunLoop::Identifier) ? static_cast<vst3::IRunLoop*>(this) : nullptr;
        return *object ? vst3::Ok : vst3::NoInterface;
    }
    uint32_t addRef() override { return 1; }
    uint32_t release() override { return 1; }
    vst3::Result resizeView(vst3::IPlugView* view, vst3::ViewRect* size) override
    {
        // Compares this frame with the one in which the form was constructed. More than 1 MiB
        // apart means another stack, so the form must be constructed and driven on the same
        // thread.
        const auto distance = static_cast<char*>(__builtin_frame_address(0)) - stack_;
        Expect(std::abs(distance) < 1 << 20, "the plug-in calls on the host's own stack");
        // The window changes first, then the view is told its new size.
        resize(size->right, size->bottom);
        return view->onSize(size);
    }
    // Accepted but not kept: no events are passed on, and the plug-in gets its turns through the
    // timer alone.
    vst3::Result registerEventHandler(vst3::IEventHandler*, int32_t) override { return vst3::Ok; }
    vst3::Result unregisterEventHandler(vst3::IEventHandler*) override { return vst3::Ok; }
    vst3::Result registerTimer(vst3::ITimerHandler* handler, uint64_t) override
    {
        // Holds one timer, and a later one takes its place.
        timer_ = handler;
        return vst3::Ok;
    }
    vst3::Result unregisterTimer(vst3::ITimerHandler*) override
    {
        timer_ = nullptr;
        return vst3::Ok;
    }

    Handler handler_{*this};
    // Set while the constructor runs, as the mark that resizeView measures from.
    const char* const stack_ = static_cast<char*>(__builtin_frame_address(0));
    void* library_;
    vst3::IComponent* component_;
    vst3::IPlugView* view_ = nullptr;
    vst3::ITimerHandler* timer_ = nullptr;
};
