/*
 * Checks digests, Base64, random ids and signatures against known values and against input that
 * must be refused.
 */
#include "engine/crypto/crypto.h"

#include <gtest/gtest.h>

namespace {

TEST(Crypto, DigestsTexts)
{
    EXPECT_EQ(Crypto::Sha256(""), "e3b0c44298fc1c149afbf4c8996fb92427ae41e4649b934ca495991b7852b855");
    EXPECT_EQ(Crypto::Sha256("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
}

TEST(Crypto, Base64IsStrict)
{
    // The length is given because the first byte is zero and would end a plain C string. The bytes
    // 00 10 83 become ABCD, and FF alone becomes /w==.
    const std::string all("\0\x10\x83\xFF", 4);
    for (const auto& [bytes, text] : {std::pair<std::string, std::string>{"", ""},
                                      {"f", "Zg=="},
                                      {"fo", "Zm8="},
                                      {"foo", "Zm9v"},
                                      {all, "ABCD/w=="}}) {
        EXPECT_EQ(Crypto::ToBase64(bytes), text);
        EXPECT_EQ(Crypto::FromBase64(text), bytes);
    }
    // Decoding accepts just the one spelling that encoding produces. Zh== is refused because h
    // leaves a bit set that belongs to no byte, and Zm-_ because it uses the URL alphabet.
    for (const char* wrong :
         {"Zg", "Zg=", "Zg==\n", " Zg==", "Zh==", "Zm9v====", "====", "=", "Z===", "Zm-_", "Zg==Zg=="})
        EXPECT_EQ(Crypto::FromBase64(wrong), std::nullopt) << wrong;
}

TEST(Crypto, GuidsDiffer)
{
    const std::string guid = Crypto::NewGuid();
    EXPECT_EQ(guid.size(), 32u);
    EXPECT_EQ(guid.find_first_not_of("0123456789abcdef"), std::string::npos);
    EXPECT_NE(guid, Crypto::NewGuid());
}

TEST(Crypto, SignaturesHoldForOneTextAndKey)
{
    const std::string key = Crypto::NewSecretKey(), signature = Crypto::Sign(key, "text");
    EXPECT_TRUE(Crypto::IsSigned(Crypto::PublicKey(key), "text", signature));
    EXPECT_FALSE(Crypto::IsSigned(Crypto::PublicKey(key), "texts", signature));
    EXPECT_FALSE(Crypto::IsSigned(Crypto::PublicKey(Crypto::NewSecretKey()), "text", signature));
    // A malformed key gives a plain false, like a wrong one.
    EXPECT_FALSE(Crypto::IsSigned("short", "text", signature));
    EXPECT_FALSE(Crypto::IsSigned(Crypto::PublicKey(key), "text", ""));
}

} // namespace
