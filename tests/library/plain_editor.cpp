// Gives the library an editor that is easy to recognise on the screen: editor_host.cpp looks for it.

#include "graphics/drawer.h"
#include "gui/panel.h"
#include "gui/plugin_window.h"

namespace {

const YColor Blue(0x20, 0x40, 0xA0);
const YColor Orange(0xE0, 0x80, 0x20);
const YColor Green(0x20, 0xA0, 0x40);
const YColor Yellow(0xE0, 0xD0, 0x30);

class Colored : public YWindow {
public:
    Colored(YControl* owner, const char* name, YColor color, YSize size) : YWindow(owner, name, name), color(color)
    {
        SetCaptionType(YCaptionType::None);
        SetSize(size);
        hasAutomaticSize = false;
    }
    void PaintBackground(YDrawer& drawer) override
    {
        drawer.FillRectangle(YControl::GetPaintedRect(), color, YColorOp::Copy);
    }

    YColor color;
};

// A left click answers it; with another button it fails and asks about that.
class Dialog final : public Colored {
public:
    Dialog(YControl* owner, YColor color) : Colored(owner, "Dialog", color, {200, 100})
    {
        GetDescriptor()->savesState = false;
    }
    bool OnEvent(const YSystemEvent& event) override
    {
        if (event.kind == YSystemEvent::LeftDown)
            EndModal(1);
        else if (event.kind != YSystemEvent::RightDown || !FailAndAsk(*this, "dialog", Yellow))
            return YWindow::OnEvent(event);
        return true;
    }

    // Opens a dialog where the failure is caught. True: it was answered, and the failure is still the same.
    static bool FailAndAsk(YControl& owner, const char* failure, YColor color)
    {
        try {
            try {
                throw YException(YString(failure));
            } catch (const YException&) {
                if (Dialog(&owner, color).ShowModal(&owner) != 1)
                    return false;
                throw;
            }
        } catch (const YException& caught) {
            return caught.message == failure;
        }
    }
};

// A click or a "d" fails and asks; the answer changes the colour.
class Editor final : public Colored, public YPluginWindow {
public:
    explicit Editor(YAudioPlugin& plugin)
        : Colored(nullptr, "Editor", Blue, {400, 300}), YPluginWindow(*this, *GetDescriptor()), plugin_(plugin)
    {
    }

    void CreateContents() override {}
    void DestroyContents() override {}
    void Relayout() override { YControl::Relayout(); }
    YEditorSize GetMinimumSize() override { return {200, 100}; }
    void SetMinimumSize(YEditorSize) override {}
    int GetResizableAxes() const override { return BothAxes; }
    void OnWindowSizeChanged() override { AskForRoom(plugin_); }

    bool OnEvent(const YSystemEvent& event) override
    {
        const bool isClick = event.kind == YSystemEvent::LeftDown && !GetDescriptor()->HitTestBorder(event.point);
        if (!isClick && event.character != 'd')
            return YWindow::OnEvent(event);
        const YControlWatch self(this);
        Show(Blue);
        if (Dialog::FailAndAsk(*this, "editor", Green) && self)
            Show(Orange);
        return true;
    }

private:
    void Show(YColor newColor)
    {
        color = newColor;
        YControl::Invalidate();
    }

    YAudioPlugin& plugin_;
};

[[maybe_unused]] const bool isConnected = [] {
    SetPluginEditorMaker([](YAudioPlugin& plugin) { return std::unique_ptr<YPluginEditor>(new Editor(plugin)); });
    return true;
}();

} // namespace
