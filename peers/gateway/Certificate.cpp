#include "peers/gateway/Certificate.h"

#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>

#include <memory>
#include <random>
#include <stdexcept>

namespace peers {

constexpr long c_day = 24 * 3600;

static bool Sign(X509* certificate, EVP_PKEY* key) {
    const std::unique_ptr<X509_EXTENSION, decltype(&X509_EXTENSION_free)> hosts(
        X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "IP:127.0.0.1,DNS:localhost"), X509_EXTENSION_free);
    X509_NAME* name = X509_get_subject_name(certificate);
    const auto maker = reinterpret_cast<const unsigned char*>("Played servers");
    return hosts && X509_set_version(certificate, X509_VERSION_3) &&
           ASN1_INTEGER_set_uint64(X509_get_serialNumber(certificate), std::random_device()() + 1ull) &&
           X509_gmtime_adj(X509_getm_notBefore(certificate), -c_day) &&
           X509_gmtime_adj(X509_getm_notAfter(certificate), 365 * c_day) &&
           X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, maker, -1, -1, 0) &&
           X509_set_issuer_name(certificate, name) && X509_set_pubkey(certificate, key) &&
           X509_add_ext(certificate, hosts.get(), -1) && X509_sign(certificate, key, EVP_sha256());
}

Certificate::Certificate() : m_context(SSL_CTX_new(TLS_server_method())) {
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(EVP_EC_gen("P-256"), EVP_PKEY_free);
    const std::unique_ptr<X509, decltype(&X509_free)> certificate(X509_new(), X509_free);
    const std::unique_ptr<BIO, decltype(&BIO_free)> text(BIO_new(BIO_s_mem()), BIO_free);
    if (!m_context || !key || !certificate || !text || !Sign(certificate.get(), key.get()) ||
        !SSL_CTX_use_certificate(m_context, certificate.get()) || !SSL_CTX_use_PrivateKey(m_context, key.get()) ||
        !PEM_write_bio_X509(text.get(), certificate.get()))
        throw std::runtime_error("no certificate can be made");
    SSL_CTX_set_min_proto_version(m_context, TLS1_2_VERSION);
    SSL_CTX_set_num_tickets(m_context, 0);
    char* bytes = nullptr;
    const long size = BIO_get_mem_data(text.get(), &bytes);
    m_pem.assign(bytes, static_cast<size_t>(size));
}

const Certificate& Certificate::OfThisRun() {
    // Never ended: servers that are static objects themselves may still shake hands while the process ends.
    static const Certificate* const certificate = new Certificate;
    return *certificate;
}

}  // namespace peers
