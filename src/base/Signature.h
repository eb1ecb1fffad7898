// Tells whether bytes come from who they should.
#pragma once

#include <string_view>

// Ed25519. The key is the text between the first and last line of a public key file, as
// `openssl pkey -pubout` writes it; the signature is that of `openssl pkeyutl -sign -rawin`.
bool IsSignedBy(std::string_view publicKey, std::string_view bytes, std::string_view signature);
