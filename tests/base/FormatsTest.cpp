#include "base/Formats.h"

#include "base/Errors.h"
#include "base/Texts.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <zip.h>

#include <csignal>
#include <filesystem>
#include <fstream>
#include <thread>

namespace Kwy {

using testing::ElementsAre;

TEST(Formats, PacksWithGzip) {
    const std::string text(100'000, 'a');
    const std::string packed = Gzip(text);
    EXPECT_LT(packed.size(), 1000u);
    EXPECT_EQ(Gunzip(packed), text);
    EXPECT_EQ(Gunzip(Gzip("")), "");
    EXPECT_EQ(Gunzip(Gzip("one ") + Gzip("two")), "one two");
    EXPECT_THROW(Gunzip(packed, 99'999), OverflowError);
    EXPECT_EQ(Gunzip(packed, 100'000), text);
    for (const std::string& broken :
         {std::string(), std::string("text"), packed + "x", packed.substr(0, packed.size() - 1)})
        EXPECT_THROW(Gunzip(broken), FormatError);
}

TEST(Formats, PacksZipsAlwaysTheSame) {
    const std::string binary("\0\xFF", 2), large(1'000'000, 'b');
    const std::string packed = MakeZip({{"z.txt", "last"}, {"maps/é", binary}, {"large", large}});
    EXPECT_EQ(packed, MakeZip({{"z.txt", "last"}, {"maps/é", binary}, {"large", large}}));
    const ZipReader zip(packed);
    EXPECT_THAT(zip.Names(), ElementsAre("z.txt", "maps/é", "large"));
    EXPECT_EQ(zip.Read("maps/é"), binary);
    EXPECT_EQ(zip.Read("large"), large);
    EXPECT_THROW(zip.Read("large", 999'999), OverflowError);
    EXPECT_THROW(zip.Read("absent"), MissingKeyError);
    EXPECT_FALSE(zip.Has("maps"));
    EXPECT_TRUE(ZipReader(MakeZip({})).Names().empty());

    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([&] { EXPECT_EQ(zip.Read("large"), large); });
}

// A zip as only other programs make it.
std::string ForeignZip(const std::string& name, const std::string& bytes, bool link = false) {
    zip_source_t* const target = zip_source_buffer_create(nullptr, 0, 0, nullptr);
    zip_source_keep(target);
    zip_t* const zip = zip_open_from_source(target, ZIP_TRUNCATE, nullptr);
    const zip_int64_t index =
        zip_file_add(zip, name.c_str(), zip_source_buffer(zip, bytes.data(), bytes.size(), 0), 0);
    if (link)
        zip_file_set_external_attributes(zip, index, 0, ZIP_OPSYS_UNIX, 0120777u << 16);
    zip_close(zip);
    zip_stat_t facts;
    zip_source_stat(target, &facts);
    std::string result(facts.size, '\0');
    zip_source_open(target);
    zip_source_read(target, result.data(), result.size());
    zip_source_close(target);
    zip_source_free(target);
    return result;
}

TEST(Formats, RefusesDangerousAndBrokenZips) {
    EXPECT_EQ(ZipReader(ForeignZip("a/b", "text")).Read("a/b"), "text");
    EXPECT_TRUE(ZipReader(ForeignZip("folder/", "")).Names().empty());
    for (const char* name : {"../x", "/etc/x", "a/../x", "a\\x", "a//b", "./a", "a\nb", "/"})
        EXPECT_THROW(ZipReader(ForeignZip(name, "")), FormatError) << name;
    EXPECT_THROW(ZipReader(ForeignZip("link", "/etc/passwd", true)), FormatError);
    EXPECT_THROW(ZipReader(""), FormatError);
    EXPECT_THROW(ZipReader("no zip at all"), FormatError);

    const std::string fine = MakeZip({{"name", "stored as it is"}});
    EXPECT_THROW(ZipReader(fine.substr(0, fine.size() - 5)), FormatError);
    const std::string changed = ReplaceAll(fine, "stored", "STORED");
    ASSERT_NE(changed, fine);
    EXPECT_THROW(ZipReader(changed).Read("name"), FormatError); // its checksum tells
}

TEST(Formats, KnowsDigestsAndEncodings) {
    EXPECT_EQ(Md5(""), "d41d8cd98f00b204e9800998ecf8427e");
    EXPECT_EQ(Sha256("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    EXPECT_EQ(Hex("\x01\xAB"), "01ab");
    EXPECT_EQ(PercentEncode("a b&é~"), "a%20b%26%C3%A9~");
    EXPECT_EQ(PercentDecode("a%20b+%c3%A9%2"), "a b+é%2");
    EXPECT_EQ(PercentDecode("%zz%"), "%zz%");
}

TEST(Formats, DecodesTextsByTheirMarkThenByName) {
    struct Case {
        std::string bytes;
        const char *encoding, *text;
    };
    const Case cases[] = {
        {"é", "utf-8", "é"},
        {"\xEF\xBB\xBFé", "windows-1252", "é"},
        {"\xE9\x80", "windows-1252", "é€"},
        {"\xE9", "iso-8859-1", "é"},
        {"\xE9", "utf-8", "\uFFFD"},
        {std::string("\xFF\xFE\xE9\0", 4), "utf-8", "é"},
        {std::string("\xFE\xFF\0\xE9", 4), "", "é"},
        {std::string("\xE9\0", 2), "utf-16", "é"},
        {"é", "no such encoding", "é"},
        {"", "windows-1252", ""},
    };
    for (const Case& c : cases)
        EXPECT_EQ(DecodeText(c.bytes, c.encoding), c.text) << c.encoding;
}

TEST(Formats, ReadsXmlInOrder) {
    const XmlElement root = ParseXml("\uFEFF<?xml version=\"1.0\"?>\n<!-- note -->\n"
                                     "<map b='1' a='&lt;2'>\n1,2,\n<row/>3<![CDATA[ <4> ]]>\n"
                                     "<row n='2'/><end/></map>");
    EXPECT_EQ(root.name, "map");
    EXPECT_EQ(root.line, 3);
    EXPECT_EQ(root.text, "\n1,2,\n3 <4> \n");
    EXPECT_THAT(root.attributes, ElementsAre(std::pair("b", "1"), std::pair("a", "<2")));
    ASSERT_EQ(root.children.size(), 3u);
    EXPECT_EQ(root.children[1].line, 6);
    EXPECT_EQ(*root.children[1].Attribute("n"), "2");
    EXPECT_EQ(root.Child("row")->Attribute("n"), nullptr);
    EXPECT_EQ(root.Child("none"), nullptr);
}

TEST(Formats, RefusesBrokenXmlWithItsLine) {
    struct Case {
        std::string text;
        const char* place;
    };
    std::string deep;
    for (int i = 0; i < 100'000; ++i)
        deep += "<a>\n";
    const Case cases[] = {
        {"", "line 1"},
        {"text", "line 1"},
        {"<a>\n<b>\n</a>", "line 3"},
        {"<a>\n<b x='1' x='2'/></a>", "line 2"},
        {"<a/>\n<b/>", "line 2"},
        {deep, "line"},
        {std::string(deep).append(ReplaceAll(deep, "<", "</")), "line 101"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.text.substr(0, 40));
        try {
            ParseXml(c.text);
            ADD_FAILURE() << "was read";
        } catch (const FormatError& error) {
            EXPECT_THAT(error.Message(), testing::StartsWith(c.place));
        }
    }
}

TEST(Formats, TakesWebAddressesApart) {
    struct Case {
        const char *text, *result; // none: refused
    };
    const Case cases[] = {
        {"HTTP://Example.COM", "http://example.com/"},
        {"https://a.b:443/x?y=1&z=%20#part", "https://a.b/x?y=1&z=%20"},
        {"http://a:8080/b/../c/./", "http://a:8080/c/"},
        {"http://a/../../b", "http://a/b"},
        {"http://a?q", "http://a/?q"},
        {"http://[::1]:80/", "http://[::1]/"},
        {"http://a/é b", "http://a/%C3%A9%20b"},
        {"ftp://a/", nullptr},
        {"javascript:alert(1)", nullptr},
        {"http:/a", nullptr},
        {"http://", nullptr},
        {"http://user:secret@a/", nullptr},
        {"http://a:0/", nullptr},
        {"http://a:99999/", nullptr},
        {"http://a:/", nullptr},
        {"http://a b/", nullptr},
        {"http://a/\r\nX: y", nullptr},
        {"/path", nullptr},
        {"", nullptr},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.text);
        if (c.result)
            EXPECT_EQ(WebAddress::Parse(c.text).Text(), c.result);
        else
            EXPECT_THROW(WebAddress::Parse(c.text), FormatError);
    }
    const WebAddress address = WebAddress::Parse("http://127.0.0.1:81/a?b=c");
    EXPECT_EQ(address.host, "127.0.0.1");
    EXPECT_EQ(address.port, 81);
    EXPECT_EQ(address.path, "/a");
    EXPECT_EQ(address.query, "b=c");
}

TEST(Formats, ResolvesLinks) {
    const WebAddress page = WebAddress::Parse("https://host:8080/a/b/c?q=1");
    struct Case {
        const char *link, *result;
    };
    const Case cases[] = {
        {"d", "https://host:8080/a/b/d"},
        {"../d?x", "https://host:8080/a/d?x"},
        {"/d", "https://host:8080/d"},
        {"?r=2", "https://host:8080/a/b/c?r=2"},
        {"", "https://host:8080/a/b/c?q=1"},
        {"#part", "https://host:8080/a/b/c?q=1"},
        {"//other/d", "https://other/d"},
        {"http://other/d", "http://other/d"},
        {"d:e/f", nullptr},
        {"./d:e", "https://host:8080/a/b/d:e"},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.link);
        if (c.result)
            EXPECT_EQ(page.Resolve(c.link).Text(), c.result);
        else
            EXPECT_THROW(page.Resolve(c.link), FormatError);
    }
}

TEST(Formats, KnowsItsOwnMachine) {
    for (const char* own :
         {"http://127.0.0.1", "http://127.9.9.9:1/", "http://localhost/x", "http://[::1]/"})
        EXPECT_TRUE(WebAddress::Parse(own).IsLoopback()) << own;
    for (const char* other : {"http://127.0.0.1.example.com", "http://128.0.0.1", "http://127.evil",
                              "http://localhost.example.com"})
        EXPECT_FALSE(WebAddress::Parse(other).IsLoopback()) << other;
}

TEST(Formats, FileNamesAreOnePlainComponent) {
    for (const char* name : {"a", "menu-scene.hd", "..a", "é", ".hidden", "a b"})
        EXPECT_TRUE(IsPlainFileName(name)) << name;
    for (const std::string& name :
         {std::string(), std::string("."), std::string(".."), std::string("a/b"),
          std::string("a\\b"), std::string("a\nb"), std::string("a\0b", 3), std::string(201, 'a')})
        EXPECT_FALSE(IsPlainFileName(name)) << name;
}

class FilesTest : public testing::Test {
protected:
    FilesTest() {
        std::string pattern = testing::TempDir() + "kwy-files-XXXXXX";
        folder = mkdtemp(pattern.data());
    }
    ~FilesTest() override { std::filesystem::remove_all(folder); }

    std::filesystem::path folder;
};

TEST_F(FilesTest, AreWrittenWholeOrNotAtAll) {
    const std::string path = folder / "save";
    WriteFile(path, "first");
    WriteFile(path, std::string("se\0cond", 7));
    EXPECT_EQ(ReadFile(path), std::string("se\0cond", 7));
    WriteFile(path, "");
    EXPECT_EQ(ReadFile(path), "");

    WriteFile(folder / "secret", "x", true);
    EXPECT_EQ(std::filesystem::status(folder / "secret").permissions(),
              std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);

    // A file that cannot be replaced leaves nothing beside it.
    std::filesystem::create_directories(folder / "taken" / "inside");
    EXPECT_THROW(WriteFile(folder / "taken", "x"), FileError);
    EXPECT_THROW(WriteFile(folder / "absent" / "file", "x"), FileError);
    EXPECT_THROW(ReadFile(folder / "absent"), FileError);
    EXPECT_THROW(ReadFile(folder), FileError);
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 3);
}

TEST_F(FilesTest, KeepTheOldOneWhenThereIsNoRoom) {
    WriteFile(folder / "save", "old");
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    const auto signalBefore = std::signal(SIGXFSZ, SIG_IGN);
    const rlimit tight = {1000, before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &tight);
    EXPECT_THROW(WriteFile(folder / "save", std::string(5000, 'x')), FileError);
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, signalBefore);
    EXPECT_EQ(ReadFile(folder / "save"), "old");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 1);
}

TEST_F(FilesTest, MayBeZipsThatStayOnTheDisk) {
    const std::string path = folder / "zip";
    WriteFile(path, MakeZip({{"name", "text"}, {"large", std::string(100'000, 'b')}}));
    const ZipReader zip = ZipReader::OfFile(path);
    EXPECT_EQ(zip.Read("large").size(), 100'000u);
    EXPECT_EQ(zip.Read("name"), "text");
    for (const char* broken : {"", "no zip at all"}) {
        WriteFile(path, broken);
        EXPECT_THROW(ZipReader::OfFile(path), FormatError) << broken;
    }
    EXPECT_THROW(ZipReader::OfFile(folder / "absent"), FormatError);
}

TEST_F(FilesTest, AreReadWhateverTheirSizeClaims) {
    EXPECT_FALSE(ReadFile("/proc/self/cmdline").empty());
}

} // namespace Kwy
