"""Writes the catalogue that the backend holds and the game loads in one piece at its start: OUT/pack.

- items.json: riders, bikes and their parts, slots, training, boosters, packs, the camp, sponsors, currencies
- iap_packages.json: what the platform's store sells
- settings.json, leagues_config.json

What is written by hand is in content/catalogue, one line for each thing. Prices and amounts that follow a
curve come from the balance.
"""
import json
from pathlib import Path

from cells import WORDS, read as read_rows
from tables import balance as figures_file
from tables import bikes, riders

SOFT, HARD = "C_SOFT", "C_HARD"
CURRENCIES = (SOFT, HARD, "XP", "BIKE_PARTS", "SPIN_TOKEN", "SPIN_TOKEN_BLUE")
RARITIES = WORDS["rarity"]
SPECIALITIES = ("sprinter", "climber", "rouler", "barouder", "puncher", "domestique", "trialist", "leadout")


def item(label, properties=None, name=None, price=None, upgrade=None, produces=None):
    """`price` is a list of alternatives, each a map of all that must be paid."""
    content = {"name": name or label}
    if price:
        content["price"] = price
    if upgrade:
        content["upgrade_prices"] = [upgrade]
    if produces:
        content["produces"] = produces
    return {"label": label, "properties": properties or {}, "content": content}


def upgrade(coins, seconds):
    """Finishing at once costs the base price times a curve over the time left, so the base is 1."""
    return {"price": {SOFT: coins}, "speedup_price": {HARD: 1}, "duration_seconds": seconds}


def make_riders(content, balance):
    cyclists = riders.read(content)
    riders.complete(cyclists, balance["riders"])
    for rider in cyclists:
        yield item(f"I_Cyclist_{rider['cyclist_id']}",
                   {"cyclist_id": int(rider["cyclist_id"]), "league": int(rider["league"])},
                   rider["name"], [{SOFT: rider["value"]}, {HARD: rider["value_hc"]}])


def make_bikes(balance):
    for bike in bikes.make_bikes(balance):
        yield item(bike["label"], name=bike["name_id"],
                   price=[{SOFT: bike["cost_sc"]}, {HARD: bike["cost_hc"]}])
    for number, part in enumerate(bikes.PARTS):
        for rarity in range(1, len(RARITIES) + 1):
            for quality in (1, 2, 3):
                label = bikes.part_label(part, rarity, quality)
                picture = f"{part.lower()}_{rarity}_{quality}"
                yield item(label, {"t": number, "r": rarity, "q": quality,
                                   "img": picture, "img_b": "bike-parts-gfx",
                                   "ico": f"{picture}_icon", "ico_b": "bike-parts-gfx"})


def make_slots(prices):
    """Everybody owns the first slot of each kind."""
    for number, cash in enumerate(prices["team"], 1):
        yield item(f"TeamSlot_{number}", {"slots": number}, price=[{HARD: cash}])
    for kind in ("training", "bike", "action", "tech"):
        for number, cash in enumerate(prices[kind], 1):
            yield item(f"Slot_{kind}_{number}", {"type": kind, "slot": number}, price=[{HARD: cash}])


def make_training(balance):
    figures = balance["training"]
    levels, together = figures["levels"], figures["together"]
    for rarity, mean in enumerate(balance["riders"]["skill"], 1):
        coins = [figures["coins"][rarity - 1] * level for level in range(1, levels + 1)]
        seconds = [round(figures["seconds"] * level ** 0.5 * rarity) for level in range(1, levels + 1)]
        for level in range(1, levels + 1):
            bonus = round(mean * (level - 1) / (levels - 1), 3)
            effects = {"train_effect1": bonus, "train_effect2": bonus}
            yield item(f"C_TrainConfig_{level}_{rarity}", effects,
                       upgrade=upgrade(coins[level - 1], seconds[level - 1]))
            if level >= together:
                steps = slice(level - together, level)
                yield item(f"C_TrainMultiConfig_{level}_{rarity}", effects,
                           upgrade=upgrade(sum(coins[steps]), sum(seconds[steps])))


# The chances of the specialities in a pack, in the order of SPECIALITIES.
CHANCES = {"riders": (14, 14, 14, 12, 12, 12, 11, 11), "bikes": (14, 14, 14, 12, 12, 12, 11, 11),
           "climbers": (0, 60, 0, 5, 30, 5, 0, 0), "sprinters": (60, 0, 5, 0, 15, 0, 0, 20),
           "stones": (10, 0, 50, 25, 0, 5, 0, 10)}


def make_packs(catalogue):
    for pack in read_rows(catalogue / "packs.csv"):
        properties = {
            "IsBike": str(pack["kind"] == "bikes"), "Image": pack["label"].removeprefix("I_ShopPack_").lower(),
            "Pack_Type": int(pack["best"]), "Order": int(pack["order"]), "Bike_Parts": int(pack["parts"]),
            "VisibleShop2021": int(pack["shop"]), "fbest": int(pack.get("first", 0)),
            "BlockTimer": int(pack.get("timer", 0)),
            "Buy10": int(pack["shop"] == "1" and "store" not in pack and "timer" not in pack),
            "Cond_rarity": int(pack.get("see_rarity", 1)), "Cond_amount": int(pack.get("see_count", 0)),
        }
        for chance in pack["rarities"].split(";"):
            rarity, percent = chance.split()
            rarity.choose(RARITIES)
            properties[f"Rarity_{rarity}"] = int(percent)
        for speciality, percent in zip(SPECIALITIES, pack["kind"].choose(CHANCES)):
            properties[f"Specialty_{speciality}"] = percent
        for column, key in (("coins", "SoftCurrencyReward_1"), ("cash", "HardCurrencyReward_1")):
            if column in pack:
                properties[key] = pack[column].replace(" ", ",")
        if "store" in pack:
            properties["IAPLabel"] = pack["store"]
        price = [{pack["currency"]: int(pack["price"])}] if "price" in pack else None
        yield item(pack["label"], properties, pack["name"], price)


def make_buildings(catalogue, figures):
    """`influence` is what a level is worth to its own screen; buildings that only open something have none."""
    for building in read_rows(catalogue / "buildings.csv"):
        kind = building["type"]
        influences = building["influence"].split(";") if "influence" in building else []
        for level in range(1, len(figures["building_coins"]) + 2):
            text = f"ID_CAMP_{kind.upper()}"
            properties = {
                "category": "building", "parentType": kind, "level": level,
                "posX": building["x"], "posY": building["y"], "xpLvl": int(building["level"]),
                "locId": text, "descLocId": f"{text}_DESC", "unlock_feature": f"{text}_FEATURE",
                "visual": f"{kind}_{level}", "visualBundle": "campbuilder-gfx",
            }
            if influences:
                properties["influence"] = influences[level - 1]
            if "unlock" in building:
                properties |= {"unlock_q": int(building["unlock"]), "unlock_t": SOFT}
            # The academy leads; the other buildings follow it.
            if level > 2 and kind != "barracks":
                properties["requirements"] = {f"camp_b_barracks_lvl{level - 1}": 1}
            yield item(f"camp_b_{kind}_lvl{level}", properties, text,
                       upgrade=building_upgrade(kind, level, figures), produces=production(building, level))


def building_upgrade(kind, level, figures):
    if level == 1:
        return None  # everybody has it
    # A short time, since new players wait for the second level of the garage.
    first = kind == "garage" and level == 2
    seconds = figures["first_garage_seconds"] if first else figures["building_seconds"][level - 2]
    return upgrade(figures["building_coins"][level - 2], seconds)


def production(building, level):
    if "produces" not in building:
        return None
    made = building["produces"].split(";")
    gain = int(building["gain"].split(";")[level - 1])
    return {"produced_item_label": made[min(level, len(made)) - 1], "value_gained": gain,
            "interval_seconds": 3600 * int(building["hours"]), "max": gain * int(building["capacity"]),
            "keep_production_after_upgrade": True, "start_production_after_upgrade_end": True}


def make_technologies(catalogue, figures, season_factors):
    """In its tree a technology is one column to the right of those that it requires."""
    lines = read_rows(catalogue / "technologies.csv")
    steps = list(enumerate(zip(figures["technology_coins"], figures["technology_seconds"]), 1))
    for line in lines:
        name, tier = line["line"], int(line["tier"])
        text = f"ID_TECH_{name.upper()}"
        parents = line.get("after", "").split()
        for level, (coins, seconds) in steps:
            # The last level requires one more level of the academy, up to its highest.
            academy = min(tier + (level == len(steps)), len(figures["building_coins"]) + 1)
            properties = {
                "category": line["tree"], "parentType": name, "tier": str(tier), "level": level,
                "locId": text, "descLocId": f"{text}_DESC",
                "visual": f"tech_{name}", "visualBundle": "campbuilder-gfx",
                "requirements": {f"camp_b_barracks_lvl{academy}": 1}
                | {f"camp_t_{parent}_lvl1": 1 for parent in parents},
                "reward": {f"benefit_s_{benefit}": 1 for benefit in line["gives"].split(";")},
            }
            for place, parent in enumerate(parents, 1):
                properties[f"branch_type{place}"] = parent
            yield item(f"camp_t_{name}_lvl{level}", properties, text, upgrade=upgrade(coins * season_factors[tier - 1], seconds * tier))
    for line in lines:
        for benefit in line["gives"].split(";"):
            yield item(f"benefit_s_{benefit}", {"benefitValue": benefit_value(benefit, figures["benefits"])})


def benefit_value(benefit, values):
    """Shares are below 1. For skills and effects the game expects whole points.

    `values` go by beginnings of names; the longest that fits counts.
    """
    return values[max((name for name in values if benefit.startswith(name)), key=len)]


def make_workers():
    for number, cash in ((1, 100), (2, 300)):
        yield item(f"camp_w_{number}", {"locId": f"ID_CAMP_WORKER_{number}", "visual": f"worker_{number}",
                                        "descLocId": "ID_CAMP_WORKER_DESC",
                                        "visualBundle": "campbuilder-gfx"}, price=[{HARD: cash}])


def make_sponsors(catalogue):
    for sponsor in read_rows(catalogue / "sponsors.csv"):
        number = int(sponsor["number"])
        text = f"ID_SPONSOR_{number:02}"
        properties = {
            "locId": text, "descLocId": f"{text}_DESC", "descDetailsLocId": f"{text}_DETAILS",
            "cancelable": int(sponsor["cancelable"]), "build_req": sponsor["building"],
            "time": int(sponsor["days"]), "logo": f"sponsor_{number:02}", "logo_b": "logos-default-gfx",
            "r_type": sponsor["currency"], "rq_instant": int(sponsor["signing"]),
            "rq_for_each_day": int(sponsor["daily"]), "rq_for_daily_tasks": int(sponsor["tasks"]),
            "cancel_price": HARD, "cancel_price_q": int(sponsor["cancel_price"]),
        }
        # The first day of a streak pays nothing extra.
        for day, amount in enumerate(sponsor["login"].split(";"), 2):
            properties[f"rq_d{day}"] = int(amount)
        yield item(f"f_sponsor_{number:02}", properties, text)


def make_store(catalogue):
    for package in read_rows(catalogue / "store.csv"):
        gives = [part.split() for part in package.get("gives", "").split(";") if part]
        yield {
            "label": f"{package['label']}_GOOGLESTORE",
            "properties": {"Store_Type": package["type"], "Shop_View": package["view"],
                           "Order": package["order"], "Image": f"iap-packs-gfx:{package['image']}",
                           "Proposed_Prize": package["price"], "Title": package["title"],
                           "Text": package["text"]},
            "content": {"store": "google",
                        "store_id": package["label"].lower().replace("-", "_").replace("iap_", "kwy."),
                        "added_value": [{"item_label": label, "quantity": int(amount)}
                                        for label, amount in gives]},
        }


def make_settings(catalogue):
    for label, data in json.loads((catalogue / "settings.json").read_text(encoding="utf-8")).items():
        yield {"label": label, "version": 1, "properties": {},
               "content": {"type": "JSON" if isinstance(data, dict) else "Integer", "data": data}}


def make_leagues(catalogue):
    """A league ends where the next one begins."""
    rows = read_rows(catalogue / "leagues.csv")
    begins = [int(row["from"]) for row in rows] + [1_000_000]
    leagues = []
    for row, lowest, next_lowest in zip(rows, begins, begins[1:]):
        rewards = []
        for reward in row["rewards"].split(";"):
            first, last, *items = reward.split()
            rewards.append({"rank_range_start": int(first), "rank_range_end": int(last),
                            "items": {label: int(amount) for label, amount in zip(items[::2], items[1::2])}})
        leagues.append({"size": 50, "name": row["name"], "min_rating": lowest, "max_rating": next_lowest - 1,
                        "rewards": rewards})
    return [{"label": "LeaguesConfiguration", "properties": {},
             "content": {"rating_property_name": "LeagueLevel", "leagues": leagues}}]


def make(content: Path, out: Path):
    balance, catalogue = figures_file.read(content), content / "catalogue"
    items = [item(label) for label in CURRENCIES]
    items += make_riders(content, balance)
    items += make_bikes(balance)
    items += make_slots(balance["slots"])
    items += make_training(balance)
    items += [item(f"Booster_{row['id']}") for row in read_rows(content / "tables" / "boosters_data.csv")]
    items += make_packs(catalogue)
    items += make_buildings(catalogue, balance["camp"])
    items += make_technologies(catalogue, balance["camp"], balance["career"]["coin_factors"])
    items += make_workers()
    items += make_sponsors(catalogue)
    sections = {"items": items, "iap_packages": list(make_store(catalogue)),
                "settings": list(make_settings(catalogue)), "leagues_config": make_leagues(catalogue)}
    (out / "pack").mkdir(parents=True, exist_ok=True)
    for name, elements in sections.items():
        labels = [element["label"] for element in elements]
        repeated = {label for label in labels if labels.count(label) > 1} if len(set(labels)) < len(labels) else ()
        assert not repeated, f"{name} has labels twice: {sorted(repeated)}"
        (out / "pack" / f"{name}.json").write_text(json.dumps(elements, ensure_ascii=False, indent=1),
                                                   encoding="utf-8")
