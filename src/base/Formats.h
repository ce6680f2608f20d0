#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Formats of others: packed bytes, digests, encodings, XML, web addresses. Bytes are std::string.
namespace Kwy {

std::string Gzip(std::string_view bytes);
// A FormatError for what is broken, an OverflowError beyond the limit.
std::string Gunzip(std::string_view bytes, std::size_t limit = 256 << 20);

// Reads a zip. The names of its entries are plain components joined by "/". A zip with an absolute
// name, "..", a backslash or a link is refused as a whole with a FormatError.
class ZipReader {
public:
    explicit ZipReader(std::string bytes); // FormatError
    // The packed bytes stay on the disk until they are read, so the file must not change.
    static ZipReader OfFile(const std::string& path);
    ~ZipReader();
    ZipReader(ZipReader&&) noexcept;

    const std::vector<std::string>& Names() const; // in the order of the file
    bool Has(std::string_view name) const;
    // Unpacks and checks one entry; safe to call from several threads. MissingKeyError,
    // FormatError, and OverflowError beyond the limit.
    std::string Read(std::string_view name, std::size_t limit = 256 << 20) const;

private:
    struct Data;
    ZipReader();
    std::unique_ptr<Data> data;
};

// The same entries give the same bytes: fixed time stamps, order as given.
std::string MakeZip(const std::vector<std::pair<std::string, std::string>>& entries);

std::string Md5(std::string_view bytes);    // 32 lower-case hexadecimal digits
std::string Sha256(std::string_view bytes); // 64
std::string Hex(std::string_view bytes);

// Bytes to text by the name of an encoding ("utf-8", "utf-16", "windows-1252" ...). A byte-order
// mark decides before the name does and is no part of the text; an unknown name reads as UTF-8.
std::string DecodeText(std::string_view bytes, std::string_view encoding = "utf-8");

// An XML element with its attributes, children and text in document order, texts untouched.
struct XmlElement {
    std::string name;
    std::vector<std::pair<std::string, std::string>> attributes;
    std::vector<XmlElement> children;
    std::string text; // all text directly inside, nothing trimmed
    int line = 0;     // where it begins

    const std::string* Attribute(std::string_view name) const; // none when absent
    const XmlElement* Child(std::string_view name) const;      // the first one, none when absent
};
XmlElement ParseXml(std::string_view text); // a FormatError with line and reason

// "%XX" for all bytes but letters, digits, "-", "_", "." and "~".
std::string PercentEncode(std::string_view text);
std::string PercentDecode(std::string_view text); // "+" stays; a broken "%" stays as it is

// A web address in its pieces; `Text()` puts them together again.
struct WebAddress {
    std::string scheme, host, path, query; // lower-case scheme and host; query without "?"
    int port = 0;                          // 0: the scheme's own

    static WebAddress Parse(std::string_view text); // FormatError unless absolute http or https
    // The address of a link on this page: absolute, "/from/the/root" or relative.
    WebAddress Resolve(std::string_view link) const;
    std::string Text() const;
    bool IsLoopback() const; // 127.x.x.x, localhost or ::1
};

// Whether a text from outside may name a file in one of our folders: one plain component, not
// empty, no separators, not "." or "..", no control characters, at most 200 bytes.
bool IsPlainFileName(std::string_view name);

// Whole files. Writing goes beside the file, is flushed and renamed, so a crash leaves the old or
// the new one. FileError with path and reason.
std::string ReadFile(const std::string& path);
void WriteFile(const std::string& path, std::string_view bytes, bool ownerOnly = false);

} // namespace Kwy
