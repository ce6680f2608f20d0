"""Writes the design tables as the game downloads them: OUT/tables/kwyYEAR_static_NAME.json.

A table is a list of rows, a row maps columns to texts. It comes from content/tables/NAME.csv or, where
the numbers follow a curve, from a module in tools/tables with `make(content, balance)`, which returns
the rows by name of the table.

An empty cell of a CSV file means that the row does not have that column. A text that is empty on purpose
is written as two quote characters.
"""
import importlib
import json
import shutil
from pathlib import Path

import cells
from tables import balance

GENERATORS = Path(__file__).parent.parent / "tables"

# Tables are named by the year in which their form was settled.
YEARS = {
    2016: "competitions cyclists daily_challenges environments etape_gate_types etapes flags jerseys"
          " leaguesLevelUpRewards leveldata multiplayer_additional_players teams tickets tutorials"
          " weekly_events",
    2017: "bike_exchange_config career_tweets_data clan_reward_config daily_rewards_data"
          " enter_game_information_popup pack_events promotions wheel_of_fortune_rewards",
    2018: "actions_leveling bike_parts_events bike_parts_events_packs bike_parts_events_stages"
          " boosters_data competition_events competition_events_second_slot daily_tasks loading_hints"
          " matchmaking_systems promotions_triggers rate_app_popup_config rewards_config"
          " simple_data_config",
    2019: "clan_events clan_events_stages cyclist_events cyclist_events_stages weather_config",
    2020: "basic_cyclists bike_market bike_selling bike_upgrades_definition bikes_definition"
          " rider_bike_speciality_pairing_bonus rider_market rider_selling",
}


def label(name):
    """The name under which the game asks for a table."""
    for year, names in YEARS.items():
        if name in names.split():
            return f"kwy{year}_static_{name}"
    raise KeyError(f"no table is called {name}")


def as_text(cell):
    """Numbers as people write them: 40 and not 40.0."""
    return str(int(cell)) if isinstance(cell, float) and cell.is_integer() else str(cell)


def make_tables(content):
    tables = {path.stem: cells.read(path) for path in sorted((content / "tables").glob("*.csv"))}
    # The market offers and buys bikes as it does riders.
    tables |= {f"bike_{name}": tables[f"rider_{name}"] for name in ("market", "selling")}
    figures = balance.read(content)
    for path in sorted(GENERATORS.glob("*.py")):
        module = importlib.import_module(f"tables.{path.stem}")
        if hasattr(module, "make"):
            tables |= module.make(content, figures)
    return tables


def make(content: Path, out: Path):
    target = out / "tables"
    shutil.rmtree(target, ignore_errors=True)  # or a removed table would stay
    target.mkdir(parents=True)
    for name, rows in make_tables(content).items():
        texts = [{column: as_text(cell) for column, cell in row.items()} for row in rows]
        (target / f"{label(name)}.json").write_text(json.dumps(texts, ensure_ascii=False, indent=1),
                                                    encoding="utf-8")
