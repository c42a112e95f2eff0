/*
 * Computes a formula while reading it, without building a tree. EvaluateFormula makes a reader,
 * and Whole descends through Sum, Product, Power and Single, from the loosest binding to the
 * tightest, with brackets leading back to Sum. They share _rest, the text still unread, which Take
 * shortens from the front.
 */
#include "core/json/formula.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <string>

#include "core/support/errors.h"

namespace morvik {

namespace {

class FormulaReader {
public:
    FormulaReader(std::string_view formula, double n, double m) : _formula(formula), _rest(formula), _n(n), _m(m) {}

    double Whole() {
        const double value = Sum();
        // The empty word matches everywhere, so this Take just skips trailing spaces. The result
        // of 1 / 0 is infinite and fails here.
        if (!Take("") || !_rest.empty() || !std::isfinite(value)) Fail();
        return value;
    }

private:
    double Sum() {
        for (double value = Product();;) {
            if (Take("+")) {
                value += Product();
            } else if (Take("-")) {
                value -= Product();
            } else {
                return value;
            }
        }
    }

    double Product() {
        for (double value = Power();;) {
            if (Take("*")) {
                value *= Power();
            } else if (Take("/")) {
                value /= Power();
            } else if (Take("%")) {
                value = std::fmod(value, Power());
            } else {
                return value;
            }
        }
    }

    double Power() {
        // The sign covers the whole power: -2 ^ 2 is -4. Recursion on the right makes 2 ^ 3 ^ 2
        // equal to 2 ^ 9 and allows 2 ^ -1.
        if (Take("-")) return -Power();
        const double base = Single();
        return Take("^") ? std::pow(base, Power()) : base;
    }

    double Single() {
        if (Take("(")) return Before(")");
        if (Take("floor(")) return std::floor(Before(")"));
        if (Take("min(")) {
            // Read in a statement of its own, because C++ leaves open which argument of a call is
            // evaluated first.
            const double first = Before(",");
            return std::min(first, Before(")"));
        }
        if (Take("max(")) {
            const double first = Before(",");
            return std::max(first, Before(")"));
        }
        if (Take("round(")) {
            const double value = Sum();
            const double step = Take(",") ? Sum() : 1;
            if (!Take(")")) Fail();
            // With a step of 10, 894 becomes 89.4, then 89, then 890.
            return std::round(value / step) * step;
        }
        if (Take("n")) return _n;
        // Must come after min( and max(, which start with the same letter.
        if (Take("m")) return _m;
        double number = 0;
        const auto [end, error] = std::from_chars(_rest.begin(), _rest.end(), number);
        if (error != std::errc()) Fail();
        _rest = {end, _rest.end()};
        return number;
    }

    double Before(std::string_view end) {
        const double value = Sum();
        if (!Take(end)) Fail();
        return value;
    }

    bool Take(std::string_view word) {
        while (_rest.starts_with(' ')) _rest.remove_prefix(1);
        if (!_rest.starts_with(word)) return false;
        _rest.remove_prefix(word.size());
        return true;
    }

    [[noreturn]] void Fail() const { throw FormatException("Cannot work out " + std::string(_formula)); }

    std::string_view _formula;
    std::string_view _rest;
    double _n;
    double _m;
};

}  // namespace

double EvaluateFormula(std::string_view formula, double n, double m) { return FormulaReader(formula, n, m).Whole(); }

}  // namespace morvik
