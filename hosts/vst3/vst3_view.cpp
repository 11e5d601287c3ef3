#include "hosts/vst3/vst3_view.h"

#include "hosts/editor_view.h"
#include "hosts/vst3/vst3_adapter.h"
#include "platform/event_loop.h"

#include <algorithm>
#include <string_view>

using namespace vst3;

namespace {

constexpr uint64_t IdleTime = 16; // milliseconds

} // namespace

// Gives the editor its time while the view is attached. Some run loops call once more after that.
class YVST3View::Timer final : public ITimerHandler {
public:
    explicit Timer(YAudioPluginVST3Adapter& adapter) : adapter_(&adapter) {}
    void End() { adapter_ = nullptr; }

    Result queryInterface(const uint8_t* identifier, void** object) override
    {
        *object = nullptr;
        if (!IsSame(identifier, FUnknown::Identifier) && !IsSame(identifier, ITimerHandler::Identifier))
            return NoInterface;
        addRef();
        *object = this;
        return Ok;
    }
    uint32_t addRef() override { return ++references_; }
    uint32_t release() override
    {
        const uint32_t left = --references_;
        if (left == 0)
            delete this;
        return left;
    }
    void onTimer() override
    {
        if (!adapter_)
            return;
        adapter_->FollowTimer();
        // In answer to a report the host may close the view, and end this timer.
        const Pointer<Timer> kept(this);
        Guarded("YAudioPluginVST3Adapter::YEditor::onTimer", [this] {
            adapter_->ReportWaiting();
            if (adapter_)
                adapter_->ReportChangedSettings(false);
            IdleEditor();
        });
    }

private:
    ~Timer() = default;

    YAudioPluginVST3Adapter* adapter_;
    std::atomic<uint32_t> references_ = 0;
};

YVST3View::YVST3View(YAudioPluginVST3Adapter& adapter) : component_(&adapter), adapter_(adapter)
{
}

YVST3View::~YVST3View()
{
    Detach();
}

Result YVST3View::queryInterface(const uint8_t* identifier, void** object)
{
    *object = nullptr;
    if (!IsSame(identifier, FUnknown::Identifier) && !IsSame(identifier, IPlugView::Identifier))
        return NoInterface;
    addRef();
    *object = this;
    return Ok;
}

uint32_t YVST3View::release()
{
    const uint32_t left = --references_;
    if (left == 0)
        delete this;
    return left;
}

Result YVST3View::isPlatformTypeSupported(const char* type)
{
    return type && std::string_view(type) == "X11EmbedWindowID" ? Ok : False;
}

Result YVST3View::attached(void* parent, const char*)
{
    const Pointer<IPlugView> kept(this); // the host may close it in answer to what the editor before it had to report
    return Guarded("YAudioPluginVST3Adapter::YEditor::attached", Result{False}, [&]() -> Result {
        // Without a run loop the editor would never get any time.
        Pointer<IRunLoop> runLoop = Pointer<IRunLoop>::Ask(frame_.get());
        if (!runLoop)
            return False;
        Detach();
        adapter_.SetAttachedView(this); // the editor may ask for another size while it opens
        if (!OpenEditor(adapter_.GetPlugin(), reinterpret_cast<uintptr_t>(parent))) {
            adapter_.SetAttachedView(nullptr);
            return False;
        }
        runLoop_ = std::move(runLoop);
        timer_ = Pointer<Timer>(new Timer(adapter_));
        runLoop_->registerTimer(timer_.get(), IdleTime);
        Resize(GetViewSize(adapter_.GetPlugin())); // some hosts have made a window of any size, and wait for this
        return Ok;
    });
}

Result YVST3View::removed()
{
    Detach();
    return Ok;
}

void YVST3View::Detach()
{
    if (runLoop_) {
        runLoop_->unregisterTimer(timer_.get());
        timer_->End();
        timer_ = {};
        runLoop_ = {};
    }
    if (adapter_.GetAttachedView() != this)
        return;
    adapter_.SetAttachedView(nullptr);
    Guarded("YAudioPluginVST3Adapter::YEditor::removed", [this] {
        adapter_.ReportChangedSettings(true);
        CloseEditor(adapter_.GetPlugin());
        adapter_.ReportWaiting(); // there may be no timer any more
    });
}

Result YVST3View::onKeyDown(int16_t character, int16_t keyCode, int16_t)
{
    return Guarded("YAudioPluginVST3Adapter::YEditor::onKeyDown", Result{False},
                   [&] { return ProcessVSTKeyDown(adapter_.GetPlugin(), true, keyCode, character) ? Ok : False; });
}

Result YVST3View::onKeyUp(int16_t character, int16_t keyCode, int16_t)
{
    return Guarded("YAudioPluginVST3Adapter::YEditor::onKeyUp", Result{False},
                   [&] { return ProcessVSTKeyDown(adapter_.GetPlugin(), false, keyCode, character) ? Ok : False; });
}

Result YVST3View::getSize(ViewRect* size)
{
    return Guarded("YAudioPluginVST3Adapter::YEditor::getSize", Result{False}, [&]() -> Result {
        if (!size || !PrepareEditor(adapter_.GetPlugin()))
            return False;
        const YEditorSize view = GetViewSize(adapter_.GetPlugin());
        *size = {0, 0, view.width, view.height};
        return Ok;
    });
}

Result YVST3View::onSize(ViewRect* size)
{
    return Guarded("YAudioPluginVST3Adapter::YEditor::onSize", Result{False}, [&]() -> Result {
        if (!size || !adapter_.GetPlugin().GetEditor())
            return False;
        ResizeView(adapter_.GetPlugin(), {size->right - size->left, size->bottom - size->top});
        return Ok;
    });
}

Result YVST3View::setFrame(IPlugFrame* frame)
{
    frame_ = Pointer<IPlugFrame>(frame);
    return Ok;
}

Result YVST3View::checkSizeConstraint(ViewRect* size)
{
    if (!size || !adapter_.GetPlugin().GetEditor())
        return False;
    const YEditorSize least = GetMinimumViewSize(adapter_.GetPlugin());
    size->right = std::max(size->right, size->left + least.width);
    size->bottom = std::max(size->bottom, size->top + least.height);
    return Ok;
}

bool YVST3View::Resize(YEditorSize size)
{
    bool isDone = false;
    // Some hosts change their window with scripts of Qt Quick, which give up on other stacks.
    platform::EventLoop::Get().RunOutside([&] {
        ViewRect rectangle{0, 0, size.width, size.height};
        isDone = frame_ && frame_->resizeView(this, &rectangle) == Ok;
    });
    return isDone;
}
