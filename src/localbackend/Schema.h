#pragma once

#include "base/Database.h"

namespace Kwy::LocalBackend {

// All tables of the file. Dates are ticks, ids 32 hexadecimal digits; "properties" columns hold a
// JSON object as text.
inline constexpr const char* SCHEMA = R"sql(

-- One row: what belongs to this file as a whole.
CREATE TABLE IF NOT EXISTS backend (
    signing_key TEXT NOT NULL, players TEXT NOT NULL DEFAULT '' -- checksum of the computer players
);

-- One row: the latest moment that was, and how far the backend goes ahead of the machine's clock.
CREATE TABLE IF NOT EXISTS clock (latest INTEGER NOT NULL, ahead INTEGER NOT NULL);

CREATE TABLE IF NOT EXISTS accounts (
    id TEXT PRIMARY KEY, email TEXT UNIQUE, password TEXT, salt TEXT, rounds INTEGER,
    fullname TEXT, role TEXT NOT NULL, created INTEGER NOT NULL, properties TEXT);

-- Accounts of social networks that log in to one of ours.
CREATE TABLE IF NOT EXISTS links (
    id TEXT NOT NULL, provider TEXT, user TEXT, account TEXT NOT NULL, created INTEGER NOT NULL,
    PRIMARY KEY (provider, user));
CREATE INDEX IF NOT EXISTS links_of_account ON links (account);

CREATE TABLE IF NOT EXISTS sessions (
    id TEXT PRIMARY KEY, account TEXT NOT NULL, used INTEGER NOT NULL, properties TEXT NOT NULL)
    WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS sessions_by_use ON sessions (used);

-- Two properties are columns as well, because opponents and team names are looked for by them.
CREATE TABLE IF NOT EXISTS profiles (
    id TEXT PRIMARY KEY, account TEXT NOT NULL, name TEXT, created INTEGER NOT NULL,
    updated INTEGER NOT NULL, team_name TEXT, team_rating INTEGER,
    computer INTEGER NOT NULL DEFAULT 0);
CREATE UNIQUE INDEX IF NOT EXISTS profile_of_account ON profiles (account);
CREATE INDEX IF NOT EXISTS profiles_by_update ON profiles (updated);
CREATE INDEX IF NOT EXISTS profiles_by_team ON profiles (team_name);
CREATE INDEX IF NOT EXISTS profiles_by_rating ON profiles (team_rating);
CREATE INDEX IF NOT EXISTS computers ON profiles (computer) WHERE computer = 1;

-- Properties of profiles and relation elements, one row each: they are many and large, and an
-- update names only a few. They keep the order in which they first came.
CREATE TABLE IF NOT EXISTS properties (owner TEXT NOT NULL, name TEXT NOT NULL, value TEXT NOT NULL);
CREATE UNIQUE INDEX IF NOT EXISTS property_of_owner ON properties (owner, name);

-- Saves may arrive after later ones. Each has a number that rises, and this is the last one of a
-- property; those without a number leave no row.
CREATE TABLE IF NOT EXISTS saves (
    owner TEXT, name TEXT, number INTEGER NOT NULL, PRIMARY KEY (owner, name)) WITHOUT ROWID;

CREATE TABLE IF NOT EXISTS relations (
    id TEXT PRIMARY KEY, relation TEXT NOT NULL, element TEXT NOT NULL, type TEXT,
    account TEXT NOT NULL, ord INTEGER, created INTEGER NOT NULL);
CREATE UNIQUE INDEX IF NOT EXISTS relation_elements ON relations (relation, element);
-- A relation stays its owner's when its last element is gone. Older files lack this table.
CREATE TABLE IF NOT EXISTS relation_owners (relation TEXT PRIMARY KEY, account TEXT NOT NULL)
    WITHOUT ROWID;
INSERT OR IGNORE INTO relation_owners SELECT relation, account FROM relations;

-- "since" is the moment from which refills and production of the item count.
CREATE TABLE IF NOT EXISTS inventory (
    profile TEXT, item TEXT, quantity INTEGER NOT NULL, since INTEGER NOT NULL,
    PRIMARY KEY (profile, item)) WITHOUT ROWID;

CREATE TABLE IF NOT EXISTS transactions (
    id TEXT PRIMARY KEY, account TEXT NOT NULL, profile TEXT NOT NULL, type TEXT NOT NULL,
    status TEXT NOT NULL, created INTEGER NOT NULL, updated INTEGER NOT NULL,
    properties TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS transactions_of_profile ON transactions (profile, type);
CREATE TABLE IF NOT EXISTS receipts (receipt TEXT PRIMARY KEY, transaction_id TEXT NOT NULL)
    WITHOUT ROWID;

-- An upgrade stays until it is finished or sped up; then it names the transaction that ended it.
CREATE TABLE IF NOT EXISTS upgrades (
    id TEXT PRIMARY KEY, profile TEXT NOT NULL, item TEXT NOT NULL, begins INTEGER NOT NULL,
    ends INTEGER NOT NULL, price TEXT NOT NULL, user_data TEXT, ended_by TEXT);
CREATE INDEX IF NOT EXISTS running_upgrades ON upgrades (profile) WHERE ended_by IS NULL;

-- The answers of changes that carried a request id.
CREATE TABLE IF NOT EXISTS request_ids (
    profile TEXT, id TEXT, used INTEGER NOT NULL, request TEXT NOT NULL, answer TEXT NOT NULL,
    PRIMARY KEY (profile, id));
CREATE INDEX IF NOT EXISTS answers_by_use ON request_ids (used) WHERE request <> '';

CREATE TABLE IF NOT EXISTS boards (
    id TEXT PRIMARY KEY, name TEXT UNIQUE NOT NULL, type TEXT NOT NULL,
    worse_accepted INTEGER NOT NULL, ascending INTEGER NOT NULL, created INTEGER NOT NULL,
    updated INTEGER NOT NULL, expires INTEGER);
-- The lower the worth, the better: the value itself, or its opposite where high values win.
CREATE TABLE IF NOT EXISTS scores (
    id TEXT NOT NULL, board TEXT, profile TEXT, value INTEGER NOT NULL, worth INTEGER NOT NULL,
    submitted INTEGER NOT NULL, PRIMARY KEY (board, profile)) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS scores_by_worth ON scores (board, worth, submitted, profile);

-- Each season puts a player into a league, and there into a group. Its scores stand under its id.
CREATE TABLE IF NOT EXISTS league_players (
    profile TEXT PRIMARY KEY, season INTEGER NOT NULL, league TEXT NOT NULL,
    league_group TEXT NOT NULL) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS league_groups ON league_players (season, league, league_group);

-- Who has ridden a duel: when he was last challenged by a computer, and the state of a duel of his.
CREATE TABLE IF NOT EXISTS duelists (
    profile TEXT PRIMARY KEY, challenged INTEGER NOT NULL, duel TEXT NOT NULL) WITHOUT ROWID;

CREATE TABLE IF NOT EXISTS clans (
    id TEXT PRIMARY KEY, name TEXT UNIQUE NOT NULL, tag TEXT NOT NULL, description TEXT,
    is_open INTEGER NOT NULL, members INTEGER NOT NULL, properties TEXT NOT NULL,
    moved INTEGER NOT NULL DEFAULT 0); -- when its computer players last did something
CREATE TABLE IF NOT EXISTS members (
    id TEXT NOT NULL, profile TEXT PRIMARY KEY, clan TEXT NOT NULL, role TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS members_of_clan ON members (clan);

CREATE TABLE IF NOT EXISTS messages (
    id TEXT PRIMARY KEY, sender TEXT, destination TEXT NOT NULL, body TEXT NOT NULL,
    status TEXT NOT NULL, delivery_mode TEXT NOT NULL, created INTEGER NOT NULL, expires INTEGER,
    properties TEXT NOT NULL, claimed INTEGER NOT NULL DEFAULT 0);
CREATE INDEX IF NOT EXISTS messages_to ON messages (destination, created);
CREATE INDEX IF NOT EXISTS messages_by_end ON messages (expires) WHERE expires IS NOT NULL;
-- Riders that were sent as presents, so that none comes twice.
CREATE TABLE IF NOT EXISTS rider_gifts (
    profile TEXT, rider INTEGER, PRIMARY KEY (profile, rider)) WITHOUT ROWID;

)sql";

inline constexpr DatabaseForm FORM = {"The backend", 0x4b575931, 2, SCHEMA};

} // namespace Kwy::LocalBackend
