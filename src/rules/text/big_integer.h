// A whole number without limit, for boss damage and scores that add up floats near their largest value.
#pragma once

#include <compare>
#include <cstdint>
#include <memory>
#include <string>

class BigInteger
{
public:
    BigInteger(int64_t value = 0);
    static BigInteger FromFloat(double value); // the fraction is dropped; not a finite number gives 0

    int64_t ToLong() const; // the nearest 64-bit number
    std::string ToText() const;

    friend BigInteger operator+(const BigInteger& a, const BigInteger& b);
    friend BigInteger operator-(const BigInteger& a, const BigInteger& b);
    friend BigInteger operator*(const BigInteger& a, const BigInteger& b);
    friend BigInteger operator/(const BigInteger& a, const BigInteger& b); // truncates; by zero throws
    friend BigInteger operator%(const BigInteger& a, const BigInteger& b);
    friend std::strong_ordering operator<=>(const BigInteger& a, const BigInteger& b);
    friend bool operator==(const BigInteger& a, const BigInteger& b) { return (a <=> b) == 0; }

    BigInteger& operator+=(const BigInteger& other) { return *this = *this + other; }
    BigInteger& operator-=(const BigInteger& other) { return *this = *this - other; }
    BigInteger& operator%=(const BigInteger& other) { return *this = *this % other; }

private:
    struct Number; // keeps the library out of this header; never changed, so copies share it
    explicit BigInteger(Number number);
    std::shared_ptr<const Number> number;
};
