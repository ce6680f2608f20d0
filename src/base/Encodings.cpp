// Digests and encodings.
#include "base/Errors.h"
#include "base/Formats.h"
#include "base/Texts.h"

#include <fmt/format.h>
#include <openssl/evp.h>
#include <unicode/ucnv.h>
#include <unicode/unistr.h>

namespace Kwy {

namespace {

std::string Digest(std::string_view bytes, const EVP_MD* kind) {
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    if (EVP_Digest(bytes.data(), bytes.size(), digest, &size, kind, nullptr) != 1)
        throw Error("Digest - this kind is not available");
    return Hex({reinterpret_cast<const char*>(digest), size});
}

int HexDigit(char character) {
    if (character >= '0' && character <= '9')
        return character - '0';
    const char lower = char(character | 0x20);
    return lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : -1;
}

} // namespace

std::string Md5(std::string_view bytes) {
    return Digest(bytes, EVP_md5());
}

std::string Sha256(std::string_view bytes) {
    return Digest(bytes, EVP_sha256());
}

std::string Hex(std::string_view bytes) {
    std::string text;
    text.reserve(bytes.size() * 2);
    for (const unsigned char byte : bytes) {
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}

std::string DecodeText(std::string_view bytes, std::string_view encoding) {
    std::string name(encoding);
    if (EqualsIgnoringCase(encoding, "utf-16"))
        name = "UTF-16LE"; // what nearly all texts without a mark use
    UErrorCode status = U_ZERO_ERROR;
    std::int32_t markSize = 0;
    if (const char* const marked =
            ucnv_detectUnicodeSignature(bytes.data(), int(bytes.size()), &markSize, &status)) {
        name = marked;
        bytes.remove_prefix(std::size_t(markSize));
    }
    status = U_ZERO_ERROR;
    const std::unique_ptr<UConverter, void (*)(UConverter*)> converter(
        ucnv_open(name.c_str(), &status), ucnv_close);
    if (name.empty() || U_FAILURE(status) || ucnv_getType(converter.get()) == UCNV_UTF8)
        return RepairUtf8(bytes);
    const icu::UnicodeString text(bytes.data(), int(bytes.size()), converter.get(), status);
    if (U_FAILURE(status))
        return RepairUtf8(bytes);
    std::string result;
    return text.toUTF8String(result);
}

std::string PercentEncode(std::string_view text) {
    std::string result;
    for (const char character : text) {
        const bool plain = (character >= '0' && character <= '9') ||
                           ((character | 0x20) >= 'a' && (character | 0x20) <= 'z') ||
                           std::string_view("-_.~").find(character) != std::string_view::npos;
        if (plain)
            result += character;
        else
            result += fmt::format("%{:02X}", (unsigned char)(character));
    }
    return result;
}

std::string PercentDecode(std::string_view text) {
    std::string result;
    for (std::size_t at = 0; at < text.size(); ++at) {
        if (text[at] == '%' && at + 2 < text.size()) {
            const int high = HexDigit(text[at + 1]), low = HexDigit(text[at + 2]);
            if (high >= 0 && low >= 0) {
                result += char(high * 16 + low);
                at += 2;
                continue;
            }
        }
        result += text[at];
    }
    return result;
}

} // namespace Kwy
