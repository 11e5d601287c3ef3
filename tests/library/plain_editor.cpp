// Gives the library an editor that is easy to recognise on the screen: editor_host.cpp looks for it.

#include "gui/panel.h"
#include "gui/plugin_window.h"
#include "gui/windows.h"
#include "tests/support/plain_style.h"

namespace {

const YColor Blue(0x20, 0x40, 0xA0);
const YColor Orange(0xE0, 0x80, 0x20);
const YColor Green(0x20, 0xA0, 0x40);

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

// A click or an "x" answers it.
class Dialog final : public Colored {
public:
    explicit Dialog(YControl* owner) : Colored(owner, "Dialog", Green, {200, 100})
    {
        GetDescriptor()->savesState = false;
    }
    bool OnEvent(const YSystemEvent& event) override
    {
        if (event.kind != YSystemEvent::LeftDown && event.character != 'x')
            return YWindow::OnEvent(event);
        EndModal(1);
        return true;
    }
};

// A click or a "d" opens a dialog; its answer changes the colour.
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
        Ask();
        return true;
    }

private:
    void Ask()
    {
        const YControlWatch self(this);
        Show(Blue);
        Dialog dialog(this);
        const int answer = dialog.ShowModal(this);
        if (self && answer == 1)
            Show(Orange);
    }
    void Show(YColor newColor)
    {
        color = newColor;
        YControl::Invalidate();
    }

    YAudioPlugin& plugin_;
};

[[maybe_unused]] const bool isConnected = [] {
    YWindows::SetStyleMaker([] { return std::unique_ptr<YControlStyle>(new PlainStyle); });
    SetPluginEditorMaker([](YAudioPlugin& plugin) { return std::unique_ptr<YPluginEditor>(new Editor(plugin)); });
    return true;
}();

} // namespace
