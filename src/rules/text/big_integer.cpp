#include "rules/text/big_integer.h"

#include <boost/multiprecision/cpp_int.hpp>

#include <cmath>

struct BigInteger::Number
{
    boost::multiprecision::cpp_int value;
};

BigInteger::BigInteger(Number value) : number(std::make_shared<const Number>(std::move(value))) {}
BigInteger::BigInteger(int64_t value) : BigInteger(Number{value}) {}

BigInteger BigInteger::FromFloat(double value)
{
    if (!std::isfinite(value))
        return 0;
    return BigInteger(Number{boost::multiprecision::cpp_int(value)});
}

int64_t BigInteger::ToLong() const
{
    constexpr int64_t kLowest = std::numeric_limits<int64_t>::min(), kHighest = std::numeric_limits<int64_t>::max();
    if (number->value <= kLowest)
        return kLowest;
    return number->value >= kHighest ? kHighest : static_cast<int64_t>(number->value);
}

std::string BigInteger::ToText() const
{
    return number->value.str();
}

BigInteger operator+(const BigInteger& a, const BigInteger& b)
{
    return BigInteger(BigInteger::Number{a.number->value + b.number->value});
}

BigInteger operator-(const BigInteger& a, const BigInteger& b)
{
    return BigInteger(BigInteger::Number{a.number->value - b.number->value});
}

BigInteger operator*(const BigInteger& a, const BigInteger& b)
{
    return BigInteger(BigInteger::Number{a.number->value * b.number->value});
}

BigInteger operator/(const BigInteger& a, const BigInteger& b)
{
    return BigInteger(BigInteger::Number{a.number->value / b.number->value});
}

BigInteger operator%(const BigInteger& a, const BigInteger& b)
{
    return BigInteger(BigInteger::Number{a.number->value % b.number->value});
}

std::strong_ordering operator<=>(const BigInteger& a, const BigInteger& b)
{
    return a.number->value.compare(b.number->value) <=> 0;
}
