#include "base/Errors.h"
#include "base/Formats.h"
#include "base/Numbers.h"
#include "base/Texts.h"

#include <fmt/format.h>

#include <algorithm>

namespace Kwy {

namespace {

// Returns what comes before the first of these characters, and removes it from the text.
std::string_view TakeUntil(std::string_view& text, std::string_view ends) {
    const std::string_view piece = text.substr(0, text.find_first_of(ends));
    text.remove_prefix(piece.size());
    return piece;
}

bool IsHostName(std::string_view host) {
    return !host.empty() && host.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789-._") ==
                                std::string_view::npos;
}

bool IsBracketedHost(std::string_view host) {
    return host.size() > 2 && host.front() == '[' && host.back() == ']' &&
           host.substr(1, host.size() - 2).find_first_not_of("0123456789abcdef:.") ==
               std::string_view::npos;
}

// Encodes what an address may not hold as it is. What was encoded already stays.
std::string Encoded(std::string_view text) {
    constexpr std::string_view NOT_ALLOWED = " \"<>\\^`{|}";
    std::string result;
    for (const char character : text) {
        if ((unsigned char)(character) < 0x80 &&
            NOT_ALLOWED.find(character) == std::string_view::npos)
            result += character;
        else
            result += PercentEncode({&character, 1});
    }
    return result;
}

// Resolves "." and ".." in a path from the root; ".." never leads above it.
std::string WithoutDots(std::string_view path) {
    std::vector<std::string> kept;
    const std::vector<std::string> parts = Split(path, '/');
    for (std::size_t at = 1; at < parts.size(); ++at) {
        const bool last = at + 1 == parts.size();
        if (parts[at] == "." || parts[at] == "..") {
            if (parts[at] == ".." && !kept.empty())
                kept.pop_back();
            if (last)
                kept.emplace_back(); // what is left is a folder
        } else {
            kept.push_back(parts[at]);
        }
    }
    return "/" + Join(kept, "/");
}

} // namespace

WebAddress WebAddress::Parse(std::string_view text) {
    const auto refuse = [&] {
        throw FormatError(fmt::format("\"{}\" is no web address", FirstCharacters(text, 200)));
    };
    std::string_view rest = text;
    WebAddress address;
    address.scheme = LowerCase(TakeUntil(rest, ":"));
    const bool control = std::ranges::any_of(
        text, [](unsigned char character) { return character < 0x20 || character == 0x7F; });
    if (control || !rest.starts_with("://") ||
        (address.scheme != "http" && address.scheme != "https"))
        refuse();
    rest.remove_prefix(3);

    // The "@" behind a name and password in front of the host is refused, since no host contains
    // one.
    std::string host = LowerCase(TakeUntil(rest, "/?#"));
    const std::size_t colon = host.rfind(':');
    if (colon != std::string::npos && host.find(']', colon) == std::string::npos) {
        const std::optional<int> port = TryParseInt(host.substr(colon + 1));
        const bool digits = host.find_first_not_of("0123456789", colon + 1) == std::string::npos;
        if (!digits || !port || *port < 1 || *port > 65535)
            refuse();
        address.port = *port == (address.scheme == "http" ? 80 : 443) ? 0 : *port;
        host.resize(colon);
    }
    if (IsBracketedHost(host))
        host = host.substr(1, host.size() - 2);
    else if (!IsHostName(host))
        refuse();
    address.host = host;

    address.path = WithoutDots(Encoded(TakeUntil(rest, "?#")));
    if (rest.starts_with('?'))
        address.query = Encoded(TakeUntil(rest, "#").substr(1));
    return address;
}

WebAddress WebAddress::Resolve(std::string_view link) const {
    std::string_view rest = link;
    TakeUntil(rest, ":/?#");
    if (rest.starts_with(':'))
        return Parse(link);
    if (link.starts_with("//"))
        return Parse(scheme + ":" + std::string(link));
    WebAddress bare = *this;
    bare.path.clear();
    bare.query.clear();
    const std::string root = bare.Text();
    if (link.starts_with('/'))
        return Parse(root + std::string(link));
    if (link.empty() || link.starts_with('#'))
        return *this;
    if (link.starts_with('?'))
        return Parse(root + path + std::string(link));
    return Parse(root + path.substr(0, path.rfind('/') + 1) + std::string(link));
}

std::string WebAddress::Text() const {
    std::string text = scheme + "://";
    text += host.find(':') == std::string::npos ? host : "[" + host + "]";
    if (port != 0)
        text += fmt::format(":{}", port);
    text += path;
    if (!query.empty())
        text += "?" + query;
    return text;
}

bool WebAddress::IsLoopback() const {
    if (host == "localhost" || host == "::1")
        return true;
    const std::vector<std::string> parts = Split(host, '.');
    return parts.size() == 4 && parts[0] == "127" &&
           std::ranges::all_of(parts, [](const std::string& part) {
               return !part.empty() && part.size() <= 3 &&
                      part.find_first_not_of("0123456789") == std::string::npos;
           });
}

} // namespace Kwy
