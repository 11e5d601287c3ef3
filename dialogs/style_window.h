#pragma once

// Lets people choose the editor's style, its size and its colours.
void AddStyleWindow();
