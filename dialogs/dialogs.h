#pragma once

// Gives all other folders the dialogs that they ask for. The library's start calls it.
void AddDialogs();
