#include "base/Database.h"
#include "base/Find.h"
#include "base/Formats.h"
#include "base/Log.h"
#include "base/Texts.h"

#include <fmt/format.h>
#include <sqlite3.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <optional>

// Saves what is in a file that is damaged, of another version or gone: every row that can still be
// read goes to a new file, and the others come from the last daily copy.
namespace Kwy {

namespace {

constexpr auto COPY_AGE = std::chrono::hours(24);
constexpr std::size_t HEADER_BYTES = 100;
constexpr std::int64_t FARTHEST_GAP = std::int64_t(1) << 40; // the search ends at larger damage

// Places in the header that never change in the life of a file: from, to.
constexpr std::pair<std::size_t, std::size_t> FIXED_BYTES[] = {{0, 24}, {44, 48}, {52, 92}};

struct CloseFile {
    void operator()(sqlite3* connection) const { sqlite3_close(connection); }
};
using File = std::unique_ptr<sqlite3, CloseFile>;

File OpenFile(const std::string& name, int flags) {
    sqlite3* opened = nullptr;
    sqlite3_open_v2(name.c_str(), &opened, flags, nullptr);
    return File(opened);
}

// A statement that ends where the file is damaged.
class Query {
public:
    Query(sqlite3* connection, const std::string& sql)
        : result(
              sqlite3_prepare_v2(connection, sql.c_str(), int(sql.size()), &statement, nullptr)) {}
    ~Query() { sqlite3_finalize(statement); }
    Query(const Query&) = delete;
    Query& operator=(const Query&) = delete;

    // A full disk is no damage: the rows are still there, so they must not be given up.
    bool Next() {
        if (statement)
            result = sqlite3_step(statement);
        if (result == SQLITE_FULL || result == SQLITE_IOERR)
            throw DatabaseError(sqlite3_errstr(result), result);
        return result == SQLITE_ROW;
    }
    bool IsComplete() const { return result == SQLITE_DONE; }
    sqlite3_stmt* Statement() const { return statement; }

private:
    sqlite3_stmt* statement = nullptr;
    int result;
};

std::vector<std::string> TextsOf(sqlite3* connection, const std::string& sql) {
    std::vector<std::string> texts;
    for (Query query(connection, sql); query.Next();)
        texts.emplace_back(
            reinterpret_cast<const char*>(sqlite3_column_text(query.Statement(), 0)));
    return texts;
}

// The logs must go, too: otherwise they would be applied to the next file of this name.
void RemoveDatabase(const std::string& file) {
    for (const char* ending : {"", "-wal", "-shm"}) {
        std::error_code missing;
        std::filesystem::remove(file + ending, missing);
    }
}

// Copies the rows of one table and leaves out those that cannot be read.
class Rescue {
public:
    Rescue(sqlite3* from, sqlite3* to, const std::string& table) : from(from), table(table) {
        const std::string names = "SELECT name FROM pragma_table_info('" + table + "')";
        const std::vector<std::string> there = TextsOf(from, names);
        // Old rows have no value for a new column: without a DEFAULT none could be copied.
        for (const std::string& column :
             TextsOf(to, names + " WHERE \"notnull\" AND dflt_value IS NULL"))
            if (!there.empty() && !Contains(there, column))
                throw Error("the new column " + column + " of " + table + " needs a DEFAULT");
        for (const std::string& column : TextsOf(to, names))
            if (Contains(there, column))
                columns += (columns.empty() ? "" : ", ") + column;
        key = TextsOf(to, "SELECT name FROM pragma_table_info('" + table +
                              "') WHERE pk > 0 ORDER BY pk");
        hasRowId = TextsOf(to, "SELECT 1 FROM sqlite_schema WHERE name = '" + table +
                                   "' AND sql LIKE '%WITHOUT ROWID%'")
                       .empty();
        if (hasRowId)
            columns = "rowid, " + columns;
        std::string places;
        for (std::size_t i = 0; i < Split(columns, ',').size(); ++i)
            places += i == 0 ? "?" : ", ?";
        insert.emplace(to, "INSERT OR IGNORE INTO " + table + " (" + columns + ") VALUES (" +
                               places + ")");
    }

    // Returns whether all rows were copied.
    bool Run() {
        if (Take(hasRowId ? " ORDER BY rowid" : ""))
            return true;
        if (hasRowId)
            TakeAround();
        else
            Take(" ORDER BY " + Join(key, " DESC, ") + " DESC"); // from the end back to the damage
        return false;
    }
    int Taken() const { return taken; }

private:
    bool Take(const std::string& rest) {
        Query rows(from, "SELECT " + columns + " FROM " + table + rest);
        while (rows.Next()) {
            sqlite3_stmt* target = insert->Statement();
            sqlite3_reset(target);
            for (int i = 0; i < sqlite3_column_count(rows.Statement()); ++i)
                sqlite3_bind_value(target, i + 1, sqlite3_column_value(rows.Statement(), i));
            if (hasRowId)
                last = sqlite3_column_int64(rows.Statement(), 0);
            insert->Next();
            taken += insert->IsComplete();
        }
        return rows.IsComplete();
    }
    // Skips damaged rows by ever larger gaps. Then reads from the end, to get good rows that a gap
    // has skipped.
    void TakeAround() {
        for (std::int64_t gap = 1; gap < FARTHEST_GAP; gap *= 2) {
            const std::int64_t before = last;
            if (Take(" WHERE rowid > " + std::to_string(before + gap) + " ORDER BY rowid"))
                break;
            if (last != before)
                gap = 1;
        }
        Take(" ORDER BY rowid DESC");
    }

    sqlite3* const from;
    const std::string table;
    std::string columns;
    std::vector<std::string> key;
    bool hasRowId = true;
    std::optional<Query> insert;
    std::int64_t last = 0;
    int taken = 0;
};

// Reading works on a copy, so that the damaged file stays as it was found. The copy gets the fixed
// parts of the header from the new file, where they are the same, in case they are damaged.
std::string CopyToRead(const std::string& old, const std::string& newFile) {
    const std::string copy = old + ".rescue";
    RemoveDatabase(copy);
    std::string bytes = ReadFile(old);
    const std::string header = ReadFile(newFile).substr(0, HEADER_BYTES);
    if (bytes.size() > HEADER_BYTES && header.size() == HEADER_BYTES)
        for (const auto& [begin, end] : FIXED_BYTES)
            bytes.replace(begin, end - begin, header, begin, end - begin);
    WriteFile(copy, bytes, true);
    std::error_code missing; // there may be no log
    std::filesystem::copy_file(old + "-wal", copy + "-wal", missing);
    return copy;
}

} // namespace

// The old file keeps its name until the new one is complete and lies there as its copy. So a game
// that is killed meanwhile finds one of the two at its next start.
void Database::Renew(const DatabaseError& reason) {
    idle.clear();
    connection.reset();
    const std::string beside = file + ".new", copy = file + ".copy";
    RemoveDatabase(beside);
    const int taken = Database(beside, form).TakeOverRows(file);
    std::filesystem::rename(beside, copy);
    SetAside(reason);
    std::filesystem::rename(copy, file);
    Open();
    isNew = taken == 0;
}

// Its log is renamed, too: with it the file may still be repaired by hand.
void Database::SetAside(const DatabaseError& reason) {
    const std::string name = file + (reason.IsDamage() ? ".damaged" : ".old");
    std::string place = name;
    for (int number = 2; std::filesystem::exists(place); ++number)
        place = fmt::format("{}-{}", name, number);
    std::filesystem::rename(file, place);
    std::error_code missing; // there may be no log
    std::filesystem::rename(file + "-wal", place + "-wal", missing);
    std::filesystem::remove(file + "-shm", missing);
    const std::string text = "Database::SetAside - " + file + " lies at " + place +
                             " now, and a new one goes on with its rows: " + reason.Message();
    reason.IsDamage() ? Log::Error(text) : Log::Info(text);
}

int Database::TakeOverRows(const std::string& old) {
    Read("PRAGMA wal_checkpoint(TRUNCATE)").Next(); // writes the header to the file
    const std::string copy = CopyToRead(old, file);
    int taken = 0;
    {
        const File from = OpenFile(copy, SQLITE_OPEN_READWRITE);
        const File before = OpenFile("file:" + PercentEncode(old) + ".copy?immutable=1",
                                     SQLITE_OPEN_READONLY | SQLITE_OPEN_URI);
        Begin();
        for (const std::string& table : Texts("SELECT name FROM sqlite_schema WHERE type = 'table' "
                                              "AND name NOT LIKE 'sqlite_%'")) {
            Rescue rescue(from.get(), connection.get(), table);
            const bool isComplete = rescue.Run();
            taken += rescue.Taken();
            if (isComplete)
                continue;
            Rescue rest(before.get(), connection.get(), table);
            rest.Run();
            taken += rest.Taken();
        }
        Commit();
    }
    Read("PRAGMA wal_checkpoint(TRUNCATE)").Next(); // the file is renamed without its log
    RemoveDatabase(copy);
    return taken;
}

bool Database::PutCopyInPlace() {
    std::error_code error;
    if (file.empty() || !std::filesystem::exists(file + ".copy", error))
        return false;
    RemoveDatabase(file);
    return std::filesystem::copy_file(file + ".copy", file,
                                      std::filesystem::copy_options::overwrite_existing, error);
}

void Database::KeepCopy() {
    const std::string copy = file + ".copy", beside = copy + ".new";
    std::error_code missing;
    const auto written = std::filesystem::last_write_time(copy, missing);
    const auto age = std::filesystem::file_time_type::clock::now() - written;
    if (file.empty() || dead || (!missing && std::chrono::abs(age) < COPY_AGE))
        return;
    try {
        Read("PRAGMA wal_checkpoint(TRUNCATE)").Next();
        Begin(); // keeps others from writing
        std::filesystem::copy_file(file, beside, std::filesystem::copy_options::overwrite_existing);
        std::filesystem::rename(beside, copy);
    } catch (const std::exception& error) { // the next call tries again
        Log::Warning(std::string("Database::KeepCopy - ") + error.what());
        std::filesystem::remove(beside, missing);
    }
    Rollback();
}

} // namespace Kwy
