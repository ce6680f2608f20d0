"""Makes the levels of the player: what experience each one takes and what reaching it pays."""


def make(content, balance):
    figures = balance["levels"]
    square, linear = figures["experience"]
    first, step = figures["first_coins"]  # else the first levels would pay little beside a race
    rows = []
    for level in range(1, figures["count"] + 1):
        row = {"level": level, "points_req": square * level ** 2 + linear * level,
               "soft_reward": max(figures["coins"] * level, first + step * level),
               "hard_reward": figures["cash_at_tens"] if level % 10 == 0 else figures["cash"]}
        for column, condition in (("team_slot_reward", level in figures["team_slots"]),
                                  ("ooo", level == figures["duels"]),  # one on one
                                  ("events", level == figures["events"]),
                                  ("refill", level % 3 == 0)):
            if condition:
                row[column] = 1
        rows.append(row)
    return {"leveldata": rows}
