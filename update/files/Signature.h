#pragma once

#include <string>

#include "update/UpdateObj.h"

// Ed25519 over a file's name and content, so that one signed file cannot pass for another. Keys and signatures are
// hexadecimal texts; the signature of X is the file X.sig.
namespace update {

std::string Sha256(std::string_view content);

// A private key that exists is kept.
RENEWKIT_API bool MakeKeys(const std::string& privateFile, const std::string& publicFile);
RENEWKIT_API bool SignFile(const std::string& file, const std::string& privateFile);
// Against the key of the installation; without one nothing is signed.
bool IsSigned(const std::string& name, const std::string& content, const std::string& signature);

}  // namespace update
