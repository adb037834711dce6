/*
 * Creates a fresh P-256 key and a certificate signed with that same key, so a test server can
 * present it and a client can trust it directly.
 */
#pragma once
#include "engine/files/folder.h"
#include <openssl/pem.h>
#include <openssl/x509v3.h>

/// Writes a certificate for "localhost" as `chain.pem` and `key.pem`. Programs only trust it if they are configured to.
inline void write_certificate(const Folder& folder, int days = 1)
{
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    // The field counts from zero: 2 means version 3, which extensions need.
    X509_set_version(certificate, 2);
    ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
    X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
    // With 0 days it ends at the moment of writing and so counts as expired.
    X509_gmtime_adj(X509_getm_notAfter(certificate), days * 86'400);
    X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate), "CN", MBSTRING_ASC,
        reinterpret_cast<const unsigned char*>("localhost"), -1, -1, 0);
    X509_set_issuer_name(certificate, X509_get_subject_name(certificate));
    X509_set_pubkey(certificate, key);
    X509_EXTENSION* name = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "DNS:localhost");
    X509_add_ext(certificate, name, -1);
    X509_EXTENSION_free(name);
    // The signature covers the fields set above, so it comes last.
    X509_sign(certificate, key, EVP_sha256());
    FILE* file = fopen(folder.path_of("chain.pem").c_str(), "w");
    PEM_write_X509(file, certificate);
    fclose(file);
    file = fopen(folder.path_of("key.pem").c_str(), "w");
    PEM_write_PrivateKey(file, key, nullptr, nullptr, 0, nullptr, nullptr);
    fclose(file);
    X509_free(certificate);
    EVP_PKEY_free(key);
}
