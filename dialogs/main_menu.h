#pragma once

#include <memory>

class YCustomEditor;
class YMenu;

// The menu behind "Settings": windows, defaults, the editor's mode, the maker's pages.
std::unique_ptr<YMenu> MakeMainMenu(YCustomEditor& editor);
void RunMainMenuCommand(YCustomEditor& editor, int command);
