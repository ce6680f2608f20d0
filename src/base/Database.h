#pragma once

#include "base/Dates.h"
#include "base/Errors.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace Kwy {

// A value for a "?" in a statement.
class Cell {
public:
    Cell(int value) : data(std::int64_t(value)) {}
    Cell(std::int64_t value) : data(value) {}
    Cell(double value) : data(value) {}
    Cell(DateTime value) : data(value.ticks) {}
    Cell(const char* value) : data(std::string(value)) {}
    Cell(std::string_view value) : data(std::string(value)) {}
    Cell(std::string value) : data(std::move(value)) {}

private:
    std::variant<std::int64_t, double, std::string> data;
    friend class Database;
};
using Cells = std::vector<Cell>;

// Something went wrong with the file or its disk.
class DatabaseError : public Error {
public:
    DatabaseError(std::string message, int code) : Error(std::move(message)), code(code) {}
    SHARED_ERROR(DatabaseError)

    bool IsDamage() const;
    bool IsOtherForm() const; // intact, but from another version of the game
    bool IsDisk() const;      // the disk is full or fails: later it may work again

private:
    int code; // of SQLite
};

class Database;

// Thrown at the step that KillAtStep has named. Nothing works any more: destroy the database and
// open its file again.
class Killed : public std::exception {
public:
    const char* what() const noexcept override { return "The process was killed"; }
};

// What a file holds, and how to tell it from files of other programs and versions.
struct DatabaseForm {
    const char* owner; // "The backend", for messages
    int applicationId, version;
    const char* schema; // makes all tables that are missing
};

// The rows of an answer, one at a time:
//     for (Rows clans = db.Read("SELECT id FROM clans"); clans.Next();)
//         ids.push_back(clans.Text(0));
class Rows {
public:
    Rows(Rows&& other) noexcept;
    ~Rows();

    bool Next();
    bool Has(int column) const; // false for NULL
    std::string Text(int column) const;
    std::int64_t Number(int column) const;
    DateTime Date(int column) const { return {Number(column), DateKind::UTC}; }

private:
    friend class Database;
    Rows(Database& database, sqlite3_stmt* statement) : database(&database), statement(statement) {}

    Database* database;
    sqlite3_stmt* statement; // none once moved from
};

// One file of tables. Changes that belong together go into one transaction. It is written to a log
// before it is written to the file, so nothing that was committed is lost when the process dies.
class Database {
public:
    // Empty: in memory. A damaged file or one of another version is renamed, and a new one takes
    // over all rows that can still be read. A missing file is replaced by its copy. Throws an Error
    // when the file cannot be opened or belongs to another program.
    Database(const std::string& file, const DatabaseForm& form);
    ~Database();
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    bool IsNew() const { return isNew; } // nothing was there when it was opened
    void KeepCopy();                     // beside the file, once a day

    Rows Read(std::string_view sql, const Cells& cells = {});
    // The first column of all rows. Use it where the rows are changed while going through them.
    std::vector<std::string> Texts(std::string_view sql, const Cells& cells = {});
    // The first column of the first row; 0 without one.
    std::int64_t Number(std::string_view sql, const Cells& cells = {});
    // Gives the number of changed rows.
    int Change(std::string_view sql, const Cells& cells = {});

    void Begin();
    void Commit();
    void Rollback();

    // For tests: throws Killed at that step from now, each change and each commit having one step
    // before and one after it. Nothing works afterwards, as in a process that died.
    void KillAtStep(int step) { stepsToLive = step; }
    std::int64_t Steps() const { return steps; }

private:
    friend class Rows;
    void Open();
    void CheckColumns();
    void Renew(const DatabaseError& reason);
    void SetAside(const DatabaseError& reason);
    int TakeOverRows(const std::string& old); // gives their number
    bool PutCopyInPlace();
    [[noreturn]] void Fail(const char* operation) const;
    void Execute(const char* sql);
    sqlite3_stmt* Prepare(std::string_view sql, const Cells& cells);
    void GiveBack(sqlite3_stmt* statement);
    bool Step(sqlite3_stmt* statement);
    void CountStep();

    struct Close {
        void operator()(sqlite3* connection) const;
    };
    struct Finalize {
        void operator()(sqlite3_stmt* statement) const;
    };
    using Statement = std::unique_ptr<sqlite3_stmt, Finalize>;

    const std::string file;
    std::unique_ptr<sqlite3, Close> connection;
    std::unordered_map<std::string_view, std::vector<Statement>> idle; // by their own text
    DatabaseForm form;
    bool isNew = false;
    std::int64_t steps = 0;
    int stepsToLive = -1;
    bool dead = false;
};

} // namespace Kwy
