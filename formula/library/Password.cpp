/*
 * Turns a formula's password into salted text that can be kept, and checks a typed password
 * against it. The kept text holds the mark, the salt and the digest in hex, so a comparison reads
 * the salt back out of it and hashes again. Text without that shape is compared as the plain
 * password.
 */
#include "formula/library/Password.h"

#include <cryptopp/pwdbased.h>
#include <cryptopp/sha.h>

#include <random>

namespace {

// The mark, the salt, the digest: longer than any password.
const std::string c_mark = "pbkdf2$";
constexpr int c_saltLength = 32;
constexpr unsigned c_rounds = 20000;

// The salt's characters go in as they stand, not the bytes their digits spell. The text does not
// record the number of rounds, so changing c_rounds makes the hashes already kept stop matching.
std::string Hash(const std::string& password, const std::string& salt) {
    CryptoPP::byte digest[CryptoPP::SHA256::DIGESTSIZE];
    CryptoPP::PKCS5_PBKDF2_HMAC<CryptoPP::SHA256>().DeriveKey(
        digest, sizeof digest, 0, reinterpret_cast<const CryptoPP::byte*>(password.data()), password.size(),
        reinterpret_cast<const CryptoPP::byte*>(salt.data()), salt.size(), c_rounds);
    CString hex;
    for (const int byte : digest)
        hex.AppendFormat("%02x", byte);
    return c_mark + salt + hex.Str();
}

bool IsHash(const std::string& kept) {
    return kept.starts_with(c_mark) && kept.size() > c_mark.size() + c_saltLength;
}

}  // namespace

CString HashPassword(const CString& password) {
    std::random_device random;
    CString salt;
    // Each pass adds eight padded digits, so four passes give the 32 that PasswordMatches cuts out
    // again.
    while (salt.GetLength() < c_saltLength)
        salt.AppendFormat("%08x", random());
    return Hash(password.Str(), salt.Str());
}

bool PasswordMatches(const CString& kept, const CString& typed) {
    const std::string text = kept.Str();
    return IsHash(text) ? text == Hash(typed.Str(), text.substr(c_mark.size(), c_saltLength)) : kept == typed;
}

// An empty password stays empty, so having none remains visible. A hash comes back unchanged,
// which makes a repeated call harmless.
CString AsHash(const CString& kept) {
    return kept.IsEmpty() || IsHash(kept.Str()) ? kept : HashPassword(kept);
}
