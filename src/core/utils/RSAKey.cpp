/*
 * Converts RSA keys between XML and OpenSSL key objects, and encrypts, decrypts, signs and
 * verifies with them. One table of component names drives both directions of the conversion.
 * Encrypt and Decrypt share Run, which differs only in the OpenSSL functions passed to it, while
 * Sign and Verify use digest contexts. Each operation creates its own context, and the key object
 * stays owned by the RSAKey.
 */
#include "core/utils/RSAKey.h"

#include "base/Base64.h"
#include "base/Errors.h"
#include "base/OpenSsl.h"

#include <openssl/core_names.h>
#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/param_build.h>
#include <openssl/rsa.h>
#include <pugixml.hpp>

using base::Bytes;
using base::ByteView;
using base::RequireOpenSsl;

namespace BX::Core {

namespace {
// Turns a free function into a stateless deleter type, so that unique_ptr releases OpenSSL objects
// on every exit, including exceptions.
template <auto Function> struct DeleterOf {
    template <class T> void operator()(T* object) const noexcept { Function(object); }
};
using Context = std::unique_ptr<EVP_PKEY_CTX, DeleterOf<EVP_PKEY_CTX_free>>;
using DigestContext = std::unique_ptr<EVP_MD_CTX, DeleterOf<EVP_MD_CTX_free>>;
using Number = std::unique_ptr<BIGNUM, DeleterOf<BN_clear_free>>;

// The order matters: ToXmlString takes the first two entries as the public key, so Modulus and
// Exponent must stay in front.
constexpr std::pair<const char*, const char*> Components[] = {{"Modulus", OSSL_PKEY_PARAM_RSA_N},
                                                              {"Exponent", OSSL_PKEY_PARAM_RSA_E},
                                                              {"P", OSSL_PKEY_PARAM_RSA_FACTOR1},
                                                              {"Q", OSSL_PKEY_PARAM_RSA_FACTOR2},
                                                              {"DP", OSSL_PKEY_PARAM_RSA_EXPONENT1},
                                                              {"DQ", OSSL_PKEY_PARAM_RSA_EXPONENT2},
                                                              {"InverseQ", OSSL_PKEY_PARAM_RSA_COEFFICIENT1},
                                                              {"D", OSSL_PKEY_PARAM_RSA_D}};

/// Returns the components in the children of <RSAKeyValue>. If a name occurs twice, the last one counts.
std::vector<std::pair<const char*, Number>> ReadComponents(std::string_view xml) {
    pugi::xml_document document;
    const pugi::xml_parse_result parsed = document.load_buffer(xml.data(), xml.size());
    if (!parsed) throw base::FormatException(parsed.description());
    const pugi::xml_node root = document.document_element();
    if (std::string_view(root.name()) != "RSAKeyValue") throw base::Exception("Invalid XML RSA key.");

    std::vector<std::pair<const char*, Number>> found;
    for (const auto& [name, parameter] : Components) {
        // The search runs backwards from the last child and ends with a null node if the element
        // is missing.
        pugi::xml_node node = root.last_child();
        while (node && std::string_view(node.name()) != name) node = node.previous_sibling();
        const Bytes bytes = base::FromBase64(node.text().get());
        // A missing element has no text and is skipped here. That is how a public key gets through
        // without P, Q and the other private numbers.
        if (!bytes.empty())
            found.emplace_back(parameter, BN_bin2bn(bytes.data(), static_cast<int>(bytes.size()), nullptr));
    }
    return found;
}

using Operation = int (*)(EVP_PKEY_CTX*, uint8_t*, size_t*, const uint8_t*, size_t);
Bytes Run(evp_pkey_st* key, int (*init)(EVP_PKEY_CTX*), Operation operation, ByteView data) {
    const Context context(EVP_PKEY_CTX_new_from_pkey(nullptr, key, nullptr));
    // The operation runs twice: with a null output it only reports an upper bound for the size,
    // then it writes the result and sets the actual size.
    size_t size = 0;
    RequireOpenSsl(init(context.get()) > 0 && EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_OAEP_PADDING) > 0 &&
                   operation(context.get(), nullptr, &size, data.data(), data.size()) > 0);
    Bytes result(size);
    RequireOpenSsl(operation(context.get(), result.data(), &size, data.data(), data.size()) > 0);
    // Decrypted data is shorter than the bound, because the padding is gone, so the unused end has
    // to be cut off.
    result.resize(size);
    return result;
}
}

void RSAKey::Free::operator()(evp_pkey_st* key) const noexcept { EVP_PKEY_free(key); }

RSAKey RSAKey::FromXmlString(std::string_view xmlString) {
    // The builder keeps only pointers to the numbers until OSSL_PARAM_BLD_to_param copies them, so
    // the components must live at least that long.
    const auto components = ReadComponents(xmlString);
    const std::unique_ptr<OSSL_PARAM_BLD, DeleterOf<OSSL_PARAM_BLD_free>> builder(OSSL_PARAM_BLD_new());
    for (const auto& [name, number] : components)
        RequireOpenSsl(OSSL_PARAM_BLD_push_BN(builder.get(), name, number.get()));
    const std::unique_ptr<OSSL_PARAM, DeleterOf<OSSL_PARAM_free>> parameters(OSSL_PARAM_BLD_to_param(builder.get()));

    const Context context(EVP_PKEY_CTX_new_from_name(nullptr, "RSA", nullptr));
    evp_pkey_st* key = nullptr;
    // The selection covers both parts of a key. For a public key, the parameters simply contain no
    // private numbers.
    RequireOpenSsl(EVP_PKEY_fromdata_init(context.get()) > 0 &&
                   EVP_PKEY_fromdata(context.get(), &key, EVP_PKEY_KEYPAIR, parameters.get()) > 0);
    return RSAKey(key);
}

RSAKey RSAKey::Generate(int32_t bits) {
    evp_pkey_st* key = EVP_RSA_gen(static_cast<unsigned>(bits));
    // Checked before the constructor takes ownership, so that no RSAKey holds a null key.
    RequireOpenSsl(key);
    return RSAKey(key);
}

std::string RSAKey::ToXmlString(Part part) const {
    constexpr size_t PublicComponents = 2;
    std::string xml = "<RSAKeyValue>";
    for (const auto& [name, parameter] :
         std::span(Components).first(part == Part::Public ? PublicComponents : std::size(Components))) {
        // Must start as null, so that OpenSSL allocates the number. Number then owns it and wipes
        // it on release. A component that the key lacks throws, for example when the private part
        // of a public key is requested.
        BIGNUM* found = nullptr;
        RequireOpenSsl(EVP_PKEY_get_bn_param(m_key.get(), parameter, &found));
        const Number number(found);
        // The length has no leading zero bytes: the common exponent 65537 takes three bytes, 01 00
        // 01, which become AQAB in Base64.
        Bytes bytes(BN_num_bytes(found));
        BN_bn2bin(found, bytes.data());
        xml.append("<").append(name).append(">").append(base::ToBase64(bytes)).append("</").append(name).append(">");
    }
    return xml + "</RSAKeyValue>";
}

// OAEP with SHA-1 takes 42 bytes of each block, so a 1024-bit key encrypts at most 128 - 42 = 86
// bytes. Longer data throws.
Bytes RSAKey::Encrypt(ByteView data) const { return Run(m_key.get(), EVP_PKEY_encrypt_init, EVP_PKEY_encrypt, data); }

Bytes RSAKey::Decrypt(ByteView data) const { return Run(m_key.get(), EVP_PKEY_decrypt_init, EVP_PKEY_decrypt, data); }

static const EVP_MD* DigestOf(RSAKey::Hash hash) { return hash == RSAKey::Hash::SHA1 ? EVP_sha1() : EVP_sha256(); }

Bytes RSAKey::Sign(ByteView data, Hash hash) const {
    const DigestContext context(EVP_MD_CTX_new());
    // The largest possible signature, 128 bytes for a 1024-bit key. EVP_DigestSign reads the
    // capacity from size and replaces it with the length written. No padding is set, since PKCS #1
    // v1.5 is OpenSSL's default for RSA signatures.
    Bytes signature(EVP_PKEY_get_size(m_key.get()));
    size_t size = signature.size();
    RequireOpenSsl(EVP_DigestSignInit(context.get(), nullptr, DigestOf(hash), nullptr, m_key.get()) > 0 &&
                   EVP_DigestSign(context.get(), signature.data(), &size, data.data(), data.size()) > 0);
    signature.resize(size);
    return signature;
}

bool RSAKey::Verify(ByteView data, ByteView signature, Hash hash) const {
    const DigestContext context(EVP_MD_CTX_new());
    RequireOpenSsl(EVP_DigestVerifyInit(context.get(), nullptr, DigestOf(hash), nullptr, m_key.get()) > 0);
    // Only 1 means a match. A signature of the wrong length or another failure gives false too,
    // not an exception.
    const bool valid =
        EVP_DigestVerify(context.get(), signature.data(), signature.size(), data.data(), data.size()) == 1;
    // The error queue belongs to the thread, so entries left here could be reported for a later,
    // unrelated call.
    ERR_clear_error(); // an invalid signature is no error
    return valid;
}

}
