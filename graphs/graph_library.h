#pragma once

// Lets descriptions name the controls of this folder. Calling it again changes nothing.
void AddGraphs();
