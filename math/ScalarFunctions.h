#pragma once

#include <cmath>

// The scalar functions behind formulas, response curves and links. Any thread; no state, no errors: outside
// of its domain a function gives what IEEE arithmetic gives. Truth values are 1 and 0; every value but 0
// counts as true.
namespace Brisk::Math::FunctionsLibrary {

inline double Identity(double x) { return x; }
inline double Negate(double x) { return -x; }
inline double Square(double x) { return x * x; }
// 0 below 0.
inline double SquareRoot(double x) { return x < 0 ? 0 : std::sqrt(x); }
inline double Exp(double x) { return std::exp(x); }
inline double Log(double x) { return std::log(x); }

// Response curves of growing strength, over the bases 2, 11, 101 and 1001. Each pair maps 0..1 onto itself,
// the ends exactly, and one undoes the other. Some exponentials would miss 1 by a bit.
inline double NormExp(double x) { return std::exp(x * 0.6931471805599453) - 1; }
inline double NormLog(double x) { return std::log(x + 1) * 1.4426950408889634; }
inline double NormExp1(double x) { return x == 1 ? 1 : (std::exp(x * 2.3978952727983707) - 1) * 0.1; }
inline double NormLog1(double x) { return std::log(x * 10 + 1) * 0.4170323914242463; }
inline double NormExp2(double x) { return x == 1 ? 1 : (std::exp(x * 4.61512051684126) - 1) * 0.01; }
inline double NormLog2(double x) { return std::log(x * 100 + 1) * 0.21667906533553166; }
inline double NormExp3(double x) { return x == 1 ? 1 : (std::exp(x * 6.90875477931522) - 1) * 0.001; }
inline double NormLog3(double x) { return std::log(x * 1000 + 1) * 0.1447438839476537; }

inline double TodB(double x) { return 20 * std::log10(x); }
inline double FromdB(double x) { return std::pow(10, x * 0.05); }

inline double Not(double x) { return x == 0 ? 1 : 0; }
inline double Cos(double x) { return std::cos(x); }
inline double Sin(double x) { return std::sin(x); }
inline double Tan(double x) { return std::tan(x); }
inline double Cosh(double x) { return std::cosh(x); }
inline double Sinh(double x) { return std::sinh(x); }
inline double Tanh(double x) { return std::tanh(x); }
inline double Floor(double x) { return std::floor(x); }
inline double Ceil(double x) { return std::ceil(x); }
// To the nearest integer, halves away from zero. Adding 0 turns a negative zero into a plain one.
inline double Round(double x) { return std::trunc(x > 0 ? x + 0.5 : x - 0.5) + 0.0; }
inline double Abs(double x) { return std::fabs(x); }

inline double Average(double x, double y) { return (x + y) * 0.5; }
inline double Max(double x, double y) { return x > y ? x : y; }
inline double Min(double x, double y) { return x < y ? x : y; }
inline double Sum(double x, double y) { return x + y; }
inline double Difference(double x, double y) { return x - y; }
inline double Product(double x, double y) { return x * y; }
inline double Power(double x, double y) { return std::pow(x, y); }
inline double Division(double x, double y) { return x / y; }
// The length of the vector (x, y).
inline double Module(double x, double y) { return std::sqrt(x * x + y * y); }
inline double Distance(double x, double y) { return std::fabs(x - y); }
inline double Equality(double x, double y) { return x == y ? 1 : 0; }
inline double NotEqual(double x, double y) { return x != y ? 1 : 0; }
inline double LowerThan(double x, double y) { return x < y ? 1 : 0; }
inline double LowerThanEqual(double x, double y) { return x <= y ? 1 : 0; }
inline double GreaterThan(double x, double y) { return x > y ? 1 : 0; }
inline double GreaterThanEqual(double x, double y) { return x >= y ? 1 : 0; }
inline double And(double x, double y) { return x != 0 && y != 0 ? 1 : 0; }
inline double Or(double x, double y) { return x != 0 || y != 0 ? 1 : 0; }
// The remainder of the integer parts, with the sign of x; 0 when y has no integer part.
inline double Modulo(double x, double y) {
    const double divisor = std::trunc(y);
    return divisor == 0 ? 0 : std::fmod(std::trunc(x), divisor) + 0.0;
}
inline double X(double x, double) { return x; }
inline double Y(double, double y) { return y; }

// Maps min..max to 0..1; in an empty range it gives the distance from min.
inline double Normalize(double value, double min, double max) {
    return max != min ? (value - min) / (max - min) : value - min;
}
// Maps 0..1 to min..max.
inline double Denormalize(double normalized, double min, double max) {
    return normalized * (max - min) + min;
}

} // namespace Brisk::Math::FunctionsLibrary
