#pragma once

#include "core/containers.h"
#include "core/string.h"

// Other programs. What answers false has remembered the reason.
namespace platform {

// The program's name or path first, then its arguments; no shell sees them. It runs in the folder when that can be
// entered.
bool StartProgram(const YStringList& command, const YString& folder, int& process);
// Its exit code.
int WaitForProgram(int process);
// Waits only so long: a program that still runs then is forgotten, and answers 0.
int WaitForProgram(int process, int milliseconds);
// Who doesn't wait for a program hands it over, so that its remains go when it has ended.
void ForgetProgram(int process);
void CollectEndedPrograms();

} // namespace platform
