#pragma once

#include "graphs/graph.h"

// Every 20 percent of a range in which 1 is 100%; in wide ones less often.
YGraphAxis MakePercentAxis(double minimum, double maximum);
