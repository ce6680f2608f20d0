#include "base/Database.h"

#include "base/Log.h"
#include "base/Texts.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sqlite3.h>
#include <unistd.h>

#include <filesystem>
#include <utility>

namespace Kwy {

constexpr int BUSY_MILLISECONDS = 5000;
constexpr std::size_t MOST_IDLE_STATEMENTS = 500;

namespace {

// Functions for SQL: text(text) or number(text), NULL for what they cannot read.
void LowerCaseFunction(sqlite3_context* context, int, sqlite3_value** arguments) {
    if (const unsigned char* text = sqlite3_value_text(arguments[0])) {
        const std::string lower = LowerCase(reinterpret_cast<const char*>(text));
        sqlite3_result_text(context, lower.data(), int(lower.size()), SQLITE_TRANSIENT);
    }
}

void TicksFunction(sqlite3_context* context, int, sqlite3_value** arguments) {
    if (const unsigned char* text = sqlite3_value_text(arguments[0]))
        if (const auto date = TryParseDate(reinterpret_cast<const char*>(text)))
            sqlite3_result_int64(context, date->ticks);
}

} // namespace

bool DatabaseError::IsDamage() const {
    return code == SQLITE_CORRUPT || code == SQLITE_NOTADB;
}

bool DatabaseError::IsOtherForm() const {
    return code == SQLITE_SCHEMA;
}

bool DatabaseError::IsDisk() const {
    return code == SQLITE_FULL || code == SQLITE_IOERR;
}

Rows::Rows(Rows&& other) noexcept
    : database(other.database), statement(std::exchange(other.statement, nullptr)) {}

Rows::~Rows() {
    if (statement)
        database->GiveBack(statement);
}

bool Rows::Next() {
    return database->Step(statement);
}

bool Rows::Has(int column) const {
    return sqlite3_column_type(statement, column) != SQLITE_NULL;
}

std::string Rows::Text(int column) const {
    const void* bytes = sqlite3_column_blob(statement, column);
    const int size = sqlite3_column_bytes(statement, column);
    return bytes ? std::string(static_cast<const char*>(bytes), size) : std::string();
}

std::int64_t Rows::Number(int column) const {
    return sqlite3_column_int64(statement, column);
}

void Database::Close::operator()(sqlite3* connection) const {
    sqlite3_close(connection);
}

void Database::Finalize::operator()(sqlite3_stmt* statement) const {
    sqlite3_finalize(statement);
}

Database::Database(const std::string& path, const DatabaseForm& form) : file(path), form(form) {
    std::error_code none; // opening the file will say more
    if (const auto folder = std::filesystem::path(file).parent_path(); !folder.empty())
        std::filesystem::create_directories(folder, none);
    const bool isGone = !std::filesystem::exists(file, none) ||
                        std::filesystem::file_size(file, none) == 0; // emptied
    if (isGone && PutCopyInPlace())
        Log::Warning("Database - " + file + " was gone. It begins with its copy");
    try {
        try {
            Open();
        } catch (const DatabaseError& error) {
            if (!error.IsDamage() && !error.IsOtherForm())
                throw;
            Renew(error);
        }
    } catch (const DatabaseError& error) {
        throw Error(std::string(form.owner) + " cannot open " + file + ": " + error.Message());
    }
    steps = 0;
}

void Database::Open() {
    // Passwords and sessions are in it: only this machine's user may read the file.
    if (const int made = file.empty() ? -1 : open(file.c_str(), O_CREAT | O_CLOEXEC, 0600);
        made >= 0)
        close(made);
    sqlite3* opened = nullptr;
    const int result = sqlite3_open(file.empty() ? ":memory:" : file.c_str(), &opened);
    connection.reset(opened);
    if (result != SQLITE_OK)
        Fail("Open");
    sqlite3_busy_timeout(opened, BUSY_MILLISECONDS);
    const auto add = [opened](const char* name, auto* function) {
        sqlite3_create_function(opened, name, 1, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr,
                                function, nullptr, nullptr);
    };
    add("lower_case", LowerCaseFunction);
    add("ticks", TicksFunction);

    Execute("PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; PRAGMA temp_store = MEMORY");
    if (const std::string found = Texts("PRAGMA quick_check(1)").front(); found != "ok")
        throw DatabaseError(found, SQLITE_CORRUPT);
    Begin();
    isNew = Number("SELECT count(*) FROM sqlite_schema") == 0;
    const bool isOurs = Number("PRAGMA application_id") == form.applicationId;
    const std::int64_t version = Number("PRAGMA user_version");
    if (!isNew && !isOurs && version != form.version)
        throw Error(std::string(form.owner) + " cannot read " + file +
                    ": it is of another program");
    if (!isNew && !isOurs) // only its header is damaged: the rows can be read
        throw DatabaseError("its header is damaged", SQLITE_CORRUPT);
    if (!isNew && version != form.version)
        throw DatabaseError(fmt::format("it is of version {}, not {}", version, form.version),
                            SQLITE_SCHEMA);
    if (!isNew)
        CheckColumns();
    Execute(form.schema);
    Execute(fmt::format("PRAGMA application_id = {}; PRAGMA user_version = {}", form.applicationId,
                        form.version)
                .c_str());
    Commit();
}

// The schema makes missing tables, but adds no missing columns to old ones.
void Database::CheckColumns() {
    Database wanted("", form);
    for (Rows column = wanted.Read("SELECT t.name, c.name FROM sqlite_schema t, "
                                   "pragma_table_info(t.name) c WHERE t.type = 'table'");
         column.Next();)
        if (Number("SELECT count(*) > 0 AND NOT max(name = ?) FROM pragma_table_info(?)",
                   {column.Text(1), column.Text(0)}) != 0)
            throw DatabaseError("its table " + column.Text(0) + " has no column " + column.Text(1),
                                SQLITE_SCHEMA);
}

Database::~Database() {
    // A process that is killed leaves its log beside the file, so this one does, too. The next one
    // must be able to read it.
    if (dead)
        sqlite3_db_config(connection.get(), SQLITE_DBCONFIG_NO_CKPT_ON_CLOSE, 1, nullptr);
}

std::vector<std::string> Database::Texts(std::string_view sql, const Cells& cells) {
    std::vector<std::string> texts;
    for (Rows rows = Read(sql, cells); rows.Next();)
        texts.push_back(rows.Text(0));
    return texts;
}

std::int64_t Database::Number(std::string_view sql, const Cells& cells) {
    Rows rows = Read(sql, cells);
    return rows.Next() ? rows.Number(0) : 0;
}

void Database::Fail(const char* operation) const {
    throw DatabaseError(std::string("Database::") + operation + " - " +
                            sqlite3_errmsg(connection.get()),
                        sqlite3_errcode(connection.get()));
}

void Database::Execute(const char* sql) {
    if (sqlite3_exec(connection.get(), sql, nullptr, nullptr, nullptr) != SQLITE_OK)
        Fail("Execute");
}

sqlite3_stmt* Database::Prepare(std::string_view sql, const Cells& cells) {
    if (dead)
        throw Killed();
    sqlite3_stmt* statement = nullptr;
    if (const auto found = idle.find(sql); found != idle.end() && !found->second.empty()) {
        statement = found->second.back().release();
        found->second.pop_back();
    } else if (sqlite3_prepare_v3(connection.get(), sql.data(), int(sql.size()),
                                  SQLITE_PREPARE_PERSISTENT, &statement, nullptr) != SQLITE_OK) {
        Fail("Prepare");
    }
    int place = 0;
    for (const Cell& cell : cells) {
        ++place;
        if (const auto* text = std::get_if<std::string>(&cell.data))
            sqlite3_bind_text(statement, place, text->data(), int(text->size()), SQLITE_TRANSIENT);
        else if (const auto* fraction = std::get_if<double>(&cell.data))
            sqlite3_bind_double(statement, place, *fraction);
        else
            sqlite3_bind_int64(statement, place, std::get<std::int64_t>(cell.data));
    }
    return statement;
}

void Database::GiveBack(sqlite3_stmt* statement) {
    sqlite3_reset(statement);
    sqlite3_clear_bindings(statement);
    // Clients may send any number of different queries, so not all can be kept.
    if (idle.size() > MOST_IDLE_STATEMENTS)
        idle.clear();
    idle[sqlite3_sql(statement)].emplace_back(statement);
}

bool Database::Step(sqlite3_stmt* statement) {
    const int result = sqlite3_step(statement);
    if (result != SQLITE_ROW && result != SQLITE_DONE)
        Fail("Step");
    return result == SQLITE_ROW;
}

Rows Database::Read(std::string_view sql, const Cells& cells) {
    return {*this, Prepare(sql, cells)};
}

int Database::Change(std::string_view sql, const Cells& cells) {
    CountStep();
    Rows(*this, Prepare(sql, cells)).Next();
    CountStep();
    return sqlite3_changes(connection.get());
}

void Database::CountStep() {
    ++steps;
    if (dead || stepsToLive == 0) {
        dead = true;
        throw Killed();
    }
    if (stepsToLive > 0)
        --stepsToLive;
}

void Database::Begin() {
    Read("BEGIN IMMEDIATE").Next();
}

void Database::Commit() {
    CountStep();
    Read("COMMIT").Next();
    CountStep();
}

void Database::Rollback() {
    if (!dead && !sqlite3_get_autocommit(connection.get()))
        Read("ROLLBACK").Next();
}

} // namespace Kwy
