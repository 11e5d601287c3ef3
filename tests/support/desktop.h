#pragma once

#include "core/rect.h"

#include <cstdint>
#include <memory>
#include <string>
#include <sys/types.h>
#include <vector>

// An X server of its own without a screen, for as long as it lives: DISPLAY leads there. A person sits in front of it,
// whose input is as real as any.
class Desktop {
public:
    enum class Manager { None, Openbox };
    explicit Desktop(Manager manager = Manager::None, int depth = 24);
    ~Desktop();
    Desktop(const Desktop&) = delete;
    Desktop& operator=(const Desktop&) = delete;

    static constexpr int Width = 1280;
    static constexpr int Height = 800;

    // Buttons as the server counts them: 1 left, 2 middle, 3 right, 4 and 5 the wheel up and down.
    void MoveTo(int x, int y);
    void MoveBy(int x, int y);
    void Press(int button = 1);
    void Release(int button = 1);
    void Click(int x, int y, int button = 1);
    // By the names that xkbcommon gives them, such as "a", "Return", "dead_acute".
    void HoldKey(const char* name);
    void ReleaseKey(const char* name);
    void Type(const char* name);
    // As people set it, such as "de".
    void SetKeyboard(const std::string& layout);
    void SetResolution(int dotsPerInch);
    // Two, side by side.
    void SplitIntoMonitors();

    // 0xRRGGBB.
    uint32_t GetPixel(int x, int y);
    YPoint GetPointer();
    // Where all visible windows are, from the lowest to the highest.
    std::vector<YRect> GetWindows();
    bool SavePicture(const std::string& pngFile);
    // Where that window is which the window manager calls the active one.
    YRect GetActiveWindow();
    void EndServer();
    // As where a person goes on to a program that this server doesn't know, or to an empty workspace.
    void NameNoActiveWindow();

private:
    struct Person;
    void Input(uint8_t type, uint8_t detail, int x = 0, int y = 0);

    pid_t server_ = 0;
    pid_t manager_ = 0;
    std::unique_ptr<Person> person_;
};

// A window of another program, such as a host. Its number is all that it shares with ours.
class ForeignWindow {
public:
    // Some programs select no keys: they hear of them through an extension, and of what is sent to them.
    explicit ForeignWindow(const YRect& rect, bool selectsKeys = true, const ForeignWindow* parent = nullptr);
    ~ForeignWindow();
    ForeignWindow(const ForeignWindow&) = delete;
    ForeignWindow& operator=(const ForeignWindow&) = delete;

    uintptr_t GetNumber() const;
    // The number of the window inside it.
    uintptr_t FindContent() const;
    void TakeKeyboard();
    void GiveKeyboardToContent();
    void SetSize(int width, int height);
    void SetVisible(bool visible);
    // As window managers do with those that they manage.
    void StateManaged();
    YRect GetScreenRect();
    // Both as window managers do it: the next press in the window is kept back until that is the active one.
    void HoldBackPress();
    void ActivateAndHandOnPress();
    // Others hand on the press first, and then give the host the keyboard.
    void HandOnPressAndTakeKeyboard();
    // Also the windows inside it, as programs do that end first.
    void Destroy();
    // What reached it since the last time: "press 1, release 1, key 38, up 38, move, ", keys by their numbers. Like
    // many programs it ignores what names a window that it didn't make.
    std::string TakeEvents();

private:
    struct Program;
    std::unique_ptr<Program> program_;
};
