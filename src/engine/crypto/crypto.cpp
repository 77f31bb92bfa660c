/*
 * Wraps OpenSSL's digests, random bytes, Base64 and Ed25519 in functions that take and return
 * plain byte strings. Its objects are held by owning types, so they are freed when an exception
 * leaves a function too. A secret key that cannot be read throws, as does a failed digest, draw or
 * signature, while malformed Base64 and a signature that does not match are ordinary answers: none
 * and false.
 */
#include "engine/crypto/crypto.h"

#include "engine/owned.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <algorithm>
#include <stdexcept>

namespace {

// Ed25519 fixes these lengths; secret and public keys are equally long.
constexpr size_t kKeyBytes = 32, kSignatureBytes = 64;

using Key = Owned<EVP_PKEY, EVP_PKEY_free>;
using Context = Owned<EVP_MD_CTX, EVP_MD_CTX_free>;

const unsigned char* Bytes(std::string_view text)
{
    return reinterpret_cast<const unsigned char*>(text.data());
}
unsigned char* Bytes(std::string& text)
{
    return reinterpret_cast<unsigned char*>(text.data());
}

Key ReadSecretKey(std::string_view bytes)
{
    Key key(EVP_PKEY_new_raw_private_key(EVP_PKEY_ED25519, nullptr, Bytes(bytes), bytes.size()));
    if (!key)
        throw std::invalid_argument("this is no secret key");
    return key;
}

} // namespace

std::string Crypto::Sha256(std::string_view bytes)
{
    std::string digest(32, '\0');
    if (EVP_Digest(bytes.data(), bytes.size(), Bytes(digest), nullptr, EVP_sha256(), nullptr) != 1)
        throw std::runtime_error("there is no SHA-256");
    return ToHex(digest);
}

std::string Crypto::RandomBytes(size_t count)
{
    std::string bytes(count, '\0');
    if (RAND_bytes(Bytes(bytes), static_cast<int>(count)) != 1)
        throw std::runtime_error("there is no secure chance");
    return bytes;
}

std::string Crypto::NewGuid()
{
    return ToHex(RandomBytes(16));
}

// ---- Texts

std::string Crypto::ToHex(std::string_view bytes)
{
    constexpr std::string_view kDigits = "0123456789abcdef";
    std::string text;
    for (const char byte : bytes) {
        // The cast matters where char is signed: a byte such as 0xAF would be negative and its
        // shift no valid index. With it, 0xAF gives "a", then "f".
        text += kDigits[static_cast<unsigned char>(byte) >> 4];
        text += kDigits[byte & 15];
    }
    return text;
}

std::string Crypto::ToBase64(std::string_view bytes)
{
    // Each started group of three bytes takes four characters: 4 bytes need (4 + 2) / 3 * 4 = 8,
    // plus the zero, which the resize cuts off.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0'); // with the closing zero that is written too
    text.resize(static_cast<size_t>(EVP_EncodeBlock(Bytes(text), Bytes(bytes), static_cast<int>(bytes.size()))));
    return text;
}

std::optional<std::string> Crypto::FromBase64(std::string_view text)
{
    std::string bytes(text.size(), '\0');
    const int count = EVP_DecodeBlock(Bytes(bytes), Bytes(text), static_cast<int>(text.size()));
    const size_t padding = text.size() - (text.find_last_not_of('=') + 1);
    if (count < 0 || padding > 2)
        return std::nullopt;
    // The count includes zero bytes that stand for padding: "TQ==" decodes to 3 bytes, of which 3
    // - 2 = 1 is real. The minimum keeps the subtraction from wrapping.
    bytes.resize(static_cast<size_t>(count) - std::min(padding, static_cast<size_t>(count)));
    // The library lets blanks around the text and stray bits pass.
    if (ToBase64(bytes) != text)
        return std::nullopt;
    return bytes;
}

// ---- Signatures

std::string Crypto::NewSecretKey()
{
    // Ed25519 takes any 32 bytes as a secret key, so random ones will do.
    return RandomBytes(kKeyBytes);
}

std::string Crypto::PublicKey(std::string_view secretKey)
{
    std::string bytes(kKeyBytes, '\0');
    size_t size = bytes.size();
    EVP_PKEY_get_raw_public_key(ReadSecretKey(secretKey).get(), Bytes(bytes), &size);
    return bytes;
}

std::string Crypto::Sign(std::string_view secretKey, std::string_view text)
{
    const Key key = ReadSecretKey(secretKey);
    const Context context(EVP_MD_CTX_new());
    std::string signature(kSignatureBytes, '\0');
    size_t size = signature.size();
    // No digest is named because Ed25519 does its own hashing, and the text is passed whole in one
    // call.
    if (EVP_DigestSignInit(context.get(), nullptr, nullptr, nullptr, key.get()) != 1 ||
        EVP_DigestSign(context.get(), Bytes(signature), &size, Bytes(text), text.size()) != 1)
        throw std::runtime_error("cannot sign");
    return signature;
}

bool Crypto::IsSigned(std::string_view publicKey, std::string_view text, std::string_view signature)
{
    const Key key(EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, Bytes(publicKey), publicKey.size()));
    const Context context(EVP_MD_CTX_new());
    // A key that cannot be read ends the check before it is used. Comparing with 1 matters, as
    // OpenSSL may report errors with negative numbers, which would otherwise pass as true.
    return key && EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
           EVP_DigestVerify(context.get(), Bytes(signature), signature.size(), Bytes(text), text.size()) == 1;
}
