#include "base/Signature.h"

#include <openssl/evp.h>
#include <openssl/pem.h>

#include <memory>
#include <string>

namespace {

const unsigned char* Bytes(std::string_view text) {
  return reinterpret_cast<const unsigned char*>(text.data());
}

}  // namespace

bool IsSignedBy(std::string_view publicKey, std::string_view bytes, std::string_view signature) {
  const std::string pem =
      "-----BEGIN PUBLIC KEY-----\n" + std::string(publicKey) + "\n-----END PUBLIC KEY-----\n";
  const std::unique_ptr<BIO, decltype(&BIO_free)> file(
      BIO_new_mem_buf(pem.data(), static_cast<int>(pem.size())), BIO_free);
  const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(
      PEM_read_bio_PUBKEY(file.get(), nullptr, nullptr, nullptr), EVP_PKEY_free);
  const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> check(EVP_MD_CTX_new(),
                                                                      EVP_MD_CTX_free);
  return key && EVP_PKEY_id(key.get()) == EVP_PKEY_ED25519 &&
         EVP_DigestVerifyInit(check.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
         EVP_DigestVerify(check.get(), Bytes(signature), signature.size(), Bytes(bytes),
                          bytes.size()) == 1;
}
