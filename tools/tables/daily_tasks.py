"""Makes the tables "daily_tasks", which changes with the day, and "rewards_config"."""

# Seven kinds of day. Levels and days take them in turn, so each day differs from the last one, even for a player
# who stays on his level. Before he may enter events he has other kinds of day.
FIRST_DAYS = (
    {"career": 3, "soft": 300, "train": 1, "stamina": 12},
    {"career": 2, "bike": 3, "train": 2, "spin": 1},
    {"career": 3, "win_c": 1, "bike": 4, "stamina": 16},
    {"career": 2, "soft": 400, "train": 1, "spin": 1},
    {"career": 4, "win_c": 2, "train": 2, "stamina": 20},
    {"career": 3, "soft": 500, "bike": 3, "spin": 1},
    {"career": 2, "win_c": 1, "train": 3, "stamina": 8},
)
DAYS = (
    {"career": 3, "daily": 2, "train": 2, "stamina": 20},
    {"career": 2, "win_c": 1, "multi": 2, "boost": 1, "spin": 1},
    {"career": 3, "daily": 2, "win_d": 1, "bike": 5, "stamina": 24},
    {"career": 2, "multi": 2, "win_m": 1, "soft": 600, "train": 2, "spin": 1},
    {"career": 4, "win_c": 2, "win_o": 2, "bike": 4},
    {"career": 2, "daily": 1, "multi": 1, "train": 3, "spin": 1},
    {"career": 3, "win_c": 2, "boost": 1, "bike": 6, "stamina": 16},
)
PAYERS_DO = 1.5  # times as much, for the rewards of the next season

COINS, EXPERIENCE, PARTS, CASH, ALL = range(5)
PAYS = {"career": COINS, "stamina": COINS, "bike": COINS, "daily": COINS, "soft": PARTS, "spin": PARTS,
        "multi": PARTS, "train": EXPERIENCE, "win_c": EXPERIENCE, "win_d": EXPERIENCE, "boost": CASH,
        "win_m": CASH, "win_o": CASH}


def season_of(level, figures):
    """The season in which a steady player reaches a level, from 0."""
    return sum(level >= first for first in figures["season_levels"]) - 1


def reward_id(season, pays):
    return season * (ALL + 1) + pays + 1


def lesson_reward_id(figures):
    return reward_id(len(figures["coin_factors"]), 0)  # after those of all seasons


def rewards(figures):
    rows = []
    for season, factor in enumerate(figures["coin_factors"]):
        # A slow player's level is ahead of his season, and later seasons would pay too many coins.
        # So only the first one pays any.
        coins = round(figures["task_coins"] * factor) if season == 0 else 0
        for pays, reward in ((COINS, {"soft": coins} if coins else {"bike": 2 + season, "xp": 1 + season}),
                             (EXPERIENCE, {"soft": coins // 2, "xp": 3 + season}),
                             (PARTS, {"bike": 2 + season}),
                             (CASH, {"hard": 2 + season}),
                             (ALL, {"soft": 2 * coins, "hard": 3 + season, "bike": 2 + season,
                                    "xp": 5 + 2 * season})):
            rows.append({"id": reward_id(season, pays)} | reward)
    return rows + [{"id": lesson_reward_id(figures)} | figures["lesson"]]


def tasks(figures, turn):
    """What the players of each level do on one kind of day."""
    # The first row is for the lesson about tasks, which pays its reward for training. Nobody is on level 0.
    rows = [{"id": 1, "date_begin": 0, "lvl": 0, "payr": 0, "train_r": lesson_reward_id(figures)}]
    for payer in (0, 1):
        for level in range(1, figures["levels"] + 2):
            days = FIRST_DAYS if level < figures["event_level"] else DAYS
            season = season_of(level, figures)
            paid_season = min(season + payer, len(figures["coin_factors"]) - 1)
            row = {"id": len(rows) + 1, "date_begin": 0, "lvl": level, "payr": payer}
            for task, goal in days[(level + turn) % len(days)].items():
                if task == "soft" and season > 0:
                    continue
                if payer and goal > 1:
                    goal = round(goal * PAYERS_DO)
                row |= {task: goal, f"{task}_r": reward_id(paid_season, PAYS[task])}
            rows.append(row | {"all": 1, "all_r": reward_id(paid_season, ALL)})
    return [{column: str(cell) for column, cell in row.items()} for row in rows]


def figures_of(balance):
    return balance["career"] | balance["daily_tasks"]


def turns(balance):
    """The rows of each day, for the calendar."""
    return [tasks(figures_of(balance), turn) for turn in range(len(DAYS))]


def make(content, balance):
    return {"rewards_config": rewards(figures_of(balance))}
