// Gzip and zips.
#include "base/Errors.h"
#include "base/Formats.h"
#include "base/Texts.h"

#include <fmt/format.h>
#include <sys/stat.h>
#include <zip.h>
#include <zlib.h>

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <mutex>

namespace Kwy {

namespace {

constexpr int GZIP_WINDOW = 15 + 16; // the largest window, with the header of gzip
constexpr int BARE_WINDOW = -15;     // the same without any header, as inside a zip

// Unpacks what zlib's window setting describes; gzip may have several parts in a row. The expected
// size may be wrong: it only saves memory.
std::string Inflate(std::string_view bytes, int window, std::size_t limit, std::size_t expected) {
    constexpr std::size_t MOST_AT_ONCE = std::numeric_limits<uInt>::max();
    constexpr std::size_t BEST_RATIO = 1100; // nothing packs better, whatever a file claims
    if (bytes.size() > MOST_AT_ONCE)
        throw OverflowError("packed bytes are too many to unpack");
    z_stream stream = {};
    if (inflateInit2(&stream, window) != Z_OK)
        throw Error("Inflate - no memory");
    const std::unique_ptr<z_stream, int (*)(z_stream*)> end(&stream, inflateEnd);
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = uInt(bytes.size());

    // One byte more than expected: if that stays empty, the end is reached.
    std::string result(std::min({expected, limit, bytes.size() * BEST_RATIO}) + 1, '\0');
    std::size_t used = 0;
    int status = Z_OK;
    while (status != Z_STREAM_END) {
        if (used == result.size())
            result.resize(used + std::clamp<std::size_t>(used, 4096, 16 << 20));
        const uInt room = uInt(std::min(result.size() - used, MOST_AT_ONCE));
        stream.next_out = reinterpret_cast<Bytef*>(result.data() + used);
        stream.avail_out = room;
        status = inflate(&stream, Z_NO_FLUSH);
        used += room - stream.avail_out;
        if (used > limit)
            throw OverflowError(fmt::format("packed bytes unpack to more than {}", limit));
        if (status == Z_STREAM_END && window == GZIP_WINDOW && stream.avail_in > 0)
            status = inflateReset(&stream);
        if (status != Z_OK && status != Z_STREAM_END)
            throw FormatError(stream.msg ? fmt::format("packed bytes are broken: {}", stream.msg)
                                         : "packed bytes end too early");
    }
    result.resize(used);
    return result;
}

// libzip reads the local time of each entry. Unless TZ is set it looks at the zone's file on the
// disk each time.
[[maybe_unused]] const int zone = setenv("TZ", ":/etc/localtime", false);

// Inside a zip "/" stands between folders, and a folder's own entry ends with it.
bool IsSafeEntryName(std::string_view name) {
    if (name.ends_with('/'))
        name.remove_suffix(1);
    const std::vector<std::string> parts = Split(name, '/');
    return std::ranges::all_of(parts, IsPlainFileName);
}

struct ZipCloser {
    void operator()(zip_t* zip) const { zip_discard(zip); }
    void operator()(zip_file_t* file) const { zip_fclose(file); }
    void operator()(zip_source_t* source) const { zip_source_free(source); }
};

std::string Reason(zip_error_t& error) {
    const std::string reason = zip_error_strerror(&error);
    zip_error_fini(&error);
    return reason;
}

bool IsLink(zip_t* zip, zip_uint64_t index) {
    zip_uint8_t system = 0;
    zip_uint32_t attributes = 0;
    return zip_file_get_external_attributes(zip, index, 0, &system, &attributes) == 0 &&
           system == ZIP_OPSYS_UNIX && S_ISLNK(attributes >> 16);
}

} // namespace

std::string Gzip(std::string_view bytes) {
    if (bytes.size() > std::numeric_limits<uInt>::max())
        throw OverflowError("bytes are too many to pack");
    z_stream stream = {};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, GZIP_WINDOW, 8,
                     Z_DEFAULT_STRATEGY) != Z_OK)
        throw Error("Gzip - no memory");
    std::string result(deflateBound(&stream, bytes.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = uInt(bytes.size());
    stream.next_out = reinterpret_cast<Bytef*>(result.data());
    stream.avail_out = uInt(result.size());
    const int status = deflate(&stream, Z_FINISH);
    result.resize(stream.total_out);
    deflateEnd(&stream);
    ASSERT(status == Z_STREAM_END, "Gzip - the bound was too small");
    return result;
}

std::string Gunzip(std::string_view bytes, std::size_t limit) {
    return Inflate(bytes, GZIP_WINDOW, limit, bytes.size() * 4);
}

struct ZipReader::Data {
    struct Entry {
        std::string_view name; // one of `names`
        zip_int64_t place;     // where its packed bytes begin
        std::uint64_t packedSize, size;
        std::uint32_t sum;
        bool isPacked;
    };

    std::string bytes; // what the zip is read from, unless that is a file
    std::uint64_t size = 0;
    std::unique_ptr<zip_source_t, ZipCloser> source;
    std::vector<std::string> names;
    std::vector<Entry> entries; // sorted by name
    std::mutex mutex;           // over `source`

    void Open(zip_source_t* newSource, zip_error_t& error);
    Entry ReadEntry(zip_t* zip, zip_uint64_t index);
    const Entry* Find(std::string_view name) const;
};

// libzip's own list of entries is larger than many zips. So it is freed once all entries are
// checked: we keep only where their packed bytes are.
void ZipReader::Data::Open(zip_source_t* newSource, zip_error_t& error) {
    source.reset(newSource);
    zip_stat_t facts = {};
    size = source && zip_source_stat(source.get(), &facts) == 0 ? facts.size : 0;
    if (source && size == 0) // libzip would take it for a new zip
        throw FormatError("a zip cannot be read: it is empty");
    const std::unique_ptr<zip_t, ZipCloser> zip(
        source ? zip_open_from_source(source.get(), ZIP_RDONLY | ZIP_CHECKCONS, &error) : nullptr);
    if (!zip)
        throw FormatError("a zip cannot be read: " + Reason(error));
    zip_source_keep(source.get()); // closing the zip releases the source and closes it
    zip_source_open(source.get());

    const zip_int64_t count = zip_get_num_entries(zip.get(), 0);
    names.reserve(std::size_t(count)); // the entries look at them: they must not move
    entries.reserve(std::size_t(count));
    for (zip_uint64_t index = 0; index < zip_uint64_t(count); ++index) {
        const char* const found = zip_get_name(zip.get(), index, ZIP_FL_ENC_GUESS);
        std::string name = found ? found : "";
        if (!IsSafeEntryName(name) || IsLink(zip.get(), index))
            throw FormatError(fmt::format("a zip is refused for its entry \"{}\"", name));
        if (name.ends_with('/'))
            continue;
        names.push_back(std::move(name));
        entries.push_back(ReadEntry(zip.get(), index));
    }
    std::ranges::sort(entries,
                      [](const Entry& one, const Entry& other) { return one.name < other.name; });
    const auto twice =
        std::adjacent_find(entries.begin(), entries.end(), [](const Entry& one, const Entry& next) {
            return one.name == next.name;
        });
    if (twice != entries.end())
        throw FormatError(fmt::format("a zip has two entries \"{}\"", twice->name));
}

ZipReader::Data::Entry ZipReader::Data::ReadEntry(zip_t* zip, zip_uint64_t index) {
    zip_stat_t facts = {};
    constexpr zip_uint64_t NEEDED =
        ZIP_STAT_SIZE | ZIP_STAT_COMP_SIZE | ZIP_STAT_COMP_METHOD | ZIP_STAT_CRC;
    const bool isKnown = zip_stat_index(zip, index, 0, &facts) == 0 &&
                         (facts.valid & NEEDED) == NEEDED && facts.comp_size <= size &&
                         facts.encryption_method == ZIP_EM_NONE &&
                         (facts.comp_method == ZIP_CM_STORE || facts.comp_method == ZIP_CM_DEFLATE);
    // libzip does not say where an entry begins. So one byte of it is read: the source then stands
    // right behind that.
    const std::unique_ptr<zip_file_t, ZipCloser> file(
        isKnown ? zip_fopen_index(zip, index, ZIP_FL_COMPRESSED) : nullptr);
    char first = 0;
    const zip_int64_t count = file ? zip_fread(file.get(), &first, 1) : -1;
    if (count != (facts.comp_size > 0 ? 1 : 0))
        throw FormatError(fmt::format("a zip is refused for its entry \"{}\"", names.back()));
    return {names.back(), zip_source_tell(source.get()) - count, facts.comp_size, facts.size,
            facts.crc,    facts.comp_method == ZIP_CM_DEFLATE};
}

const ZipReader::Data::Entry* ZipReader::Data::Find(std::string_view name) const {
    const auto found = std::lower_bound(
        entries.begin(), entries.end(), name,
        [](const Entry& entry, std::string_view wanted) { return entry.name < wanted; });
    return found != entries.end() && found->name == name ? &*found : nullptr;
}

ZipReader::ZipReader() : data(std::make_unique<Data>()) {}

ZipReader::ZipReader(std::string bytes) : ZipReader() {
    data->bytes = std::move(bytes);
    zip_error_t error = {};
    zip_error_init(&error);
    data->Open(zip_source_buffer_create(data->bytes.data(), data->bytes.size(), 0, &error), error);
}

ZipReader ZipReader::OfFile(const std::string& path) {
    constexpr zip_int64_t ALL = -1;
    ZipReader reader;
    zip_error_t error = {};
    zip_error_init(&error);
    reader.data->Open(zip_source_file_create(path.c_str(), 0, ALL, &error), error);
    return reader;
}

ZipReader::~ZipReader() = default;
ZipReader::ZipReader(ZipReader&&) noexcept = default;

const std::vector<std::string>& ZipReader::Names() const {
    return data->names;
}

bool ZipReader::Has(std::string_view name) const {
    return data->Find(name);
}

std::string ZipReader::Read(std::string_view name, std::size_t limit) const {
    const Data::Entry* const entry = data->Find(name);
    if (!entry)
        throw MissingKeyError(fmt::format("a zip has no entry \"{}\"", name));
    if (entry->size > limit)
        throw OverflowError(
            fmt::format("the zip entry \"{}\" is larger than {} bytes", name, limit));
    // The lock is only held while the packed bytes are read, so that several threads can unpack at
    // once.
    std::string bytes(entry->packedSize, '\0');
    {
        const std::lock_guard lock(data->mutex);
        zip_source_t* const source = data->source.get();
        if (zip_source_seek(source, entry->place, SEEK_SET) != 0 ||
            zip_source_read(source, bytes.data(), bytes.size()) != zip_int64_t(bytes.size()))
            throw FormatError(fmt::format("the zip entry \"{}\" cannot be read", name));
    }
    if (entry->isPacked)
        bytes = Inflate(bytes, BARE_WINDOW, entry->size, entry->size);
    const uLong sum = crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size());
    if (bytes.size() != entry->size || sum != entry->sum)
        throw FormatError(fmt::format("the zip entry \"{}\" is broken", name));
    return bytes;
}

std::string MakeZip(const std::vector<std::pair<std::string, std::string>>& entries) {
    if (entries.empty()) // libzip writes nothing then; the smallest zip is the closing record alone
        return "PK\5\6" + std::string(18, '\0');
    zip_error_t error = {};
    zip_error_init(&error);
    const std::unique_ptr<zip_source_t, ZipCloser> target(
        zip_source_buffer_create(nullptr, 0, 0, &error));
    std::unique_ptr<zip_t, ZipCloser> zip(
        target ? zip_open_from_source(target.get(), ZIP_TRUNCATE, &error) : nullptr);
    if (!zip)
        throw Error("MakeZip - " + Reason(error));
    zip_source_keep(target.get()); // closing the zip releases the target
    const auto check = [&](bool fine) {
        if (!fine)
            throw Error(fmt::format("MakeZip - {}", zip_strerror(zip.get())));
    };
    for (const auto& [name, bytes] : entries) {
        if (!IsSafeEntryName(name))
            throw ArgumentError(fmt::format("\"{}\" is no name for a zip entry", name));
        zip_source_t* const source = zip_source_buffer(zip.get(), bytes.data(), bytes.size(), 0);
        const zip_int64_t index = zip_file_add(zip.get(), name.c_str(), source, ZIP_FL_ENC_UTF_8);
        if (index < 0)
            zip_source_free(source);
        check(index >= 0);
        constexpr zip_uint16_t MIDNIGHT = 0, FIRST_OF_1980 = 1 << 5 | 1;
        check(zip_file_set_dostime(zip.get(), zip_uint64_t(index), MIDNIGHT, FIRST_OF_1980, 0) ==
              0);
    }
    check(zip_close(zip.get()) == 0);
    static_cast<void>(zip.release());

    zip_stat_t facts = {};
    zip_source_stat(target.get(), &facts);
    std::string result(facts.size, '\0');
    if (zip_source_open(target.get()) != 0 ||
        zip_source_read(target.get(), result.data(), result.size()) != zip_int64_t(result.size()))
        throw Error("MakeZip - the packed bytes cannot be read back");
    zip_source_close(target.get());
    return result;
}

} // namespace Kwy
