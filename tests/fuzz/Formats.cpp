// Files and addresses from outside. The first byte says what the others are.
#include "base/Formats.h"

#include "base/Errors.h"
#include "base/Texts.h"

using namespace Kwy;

constexpr std::size_t LIMIT = 1 << 20;

static void ReadZip(std::string_view bytes) {
    const ZipReader zip{std::string(bytes)};
    for (const std::string& name : zip.Names()) {
        ASSERT(name.find("..") != 0 && name[0] != '/', "a name that leaves the folder");
        try {
            ASSERT(zip.Read(name, LIMIT).size() <= LIMIT, "more than allowed");
        } catch (const FormatError&) {
        } catch (const OverflowError&) {
        }
    }
}

static void ReadAddress(std::string_view text) {
    const std::size_t lineEnd = std::min(text.find('\n'), text.size());
    const WebAddress address = WebAddress::Parse(text.substr(0, lineEnd));
    const std::string written = address.Text();
    ASSERT(WebAddress::Parse(written).Text() == written, "an address changes when written");
    ASSERT(written.find_first_of(" \r\n") == std::string::npos, "an address with blanks");
    const std::string link =
        address.Resolve(text.substr(std::min(lineEnd + 1, text.size()))).Text();
    ASSERT(WebAddress::Parse(link).Text() == link, "a link changes when written");
}

static void ReadText(std::string_view bytes) {
    const std::string encoding(bytes.substr(0, bytes.find('\n')));
    const std::string text =
        DecodeText(bytes.substr(std::min(encoding.size() + 1, bytes.size())), encoding);
    ASSERT(IsUtf8(text), "a decoded text is broken");
    ASSERT(IsUtf8(UpperCase(text)) && Characters(text).size() == Length(text),
           "broken by a helper");
    Trim(bytes);
    Format(bytes, {"a"});
    CompareForReaders(bytes, text, "German");
    ASSERT(PercentDecode(PercentEncode(bytes)) == bytes, "encoded for good");
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size == 0)
        return 0;
    const std::string_view bytes(reinterpret_cast<const char*>(data) + 1, size - 1);
    try {
        switch (data[0]) {
        case 'z':
            ReadZip(bytes);
            break;
        case 'g':
            Gunzip(bytes, LIMIT);
            break;
        case 'x':
            ParseXml(bytes);
            break;
        case 'a':
            ReadAddress(bytes);
            break;
        case 't':
            ReadText(bytes);
            break;
        }
    } catch (const FormatError&) { // the only errors that a reader may throw for bytes from outside
    } catch (const OverflowError&) {
    }
    return 0;
}
