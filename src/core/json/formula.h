#pragma once

#include <string_view>

namespace morvik {

// The value of "100 + round(20 * n ^ 1.5, 10)". It knows numbers, n and m, + - * / % ^, brackets, min(a, b), max(a, b),
// floor(x), round(x) and round(x, step). Fails with a FormatException, also for a result that is not finite.
double EvaluateFormula(std::string_view formula, double n, double m);

}  // namespace morvik
