using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

/// <summary>The arena's ladder as a player sees it, and his way from the search for an opponent to the verdict.</summary>
internal static class ArenaCalls
{
    private const int OdinShort = -18;
    private const int KeyShort = -19;
    private const int CopiesToDrawFrom = 5;

    // PERF: a rating needs a hero's whole record, so only those nearest in experience are asked for theirs.
    private const int CopiesToRate = 16;

    [Answers(KQ_API.kq_1vs1arena_info)]
    public static Reply Info(WebCall call)
    {
        var hero = Hero.Of(call);
        var own = Standings.Of(call.Db, hero);
        var head = new Row
        {
            ["League"] = own.League,
            ["Point"] = own.Points,
            ["Rank"] = Standings.PlaceOf(call.Db, own, inLeague: false),
            ["Win"] = own.Wins,
            ["Loss"] = own.Losses,
            ["Win CR"] = own.Streak,
            ["Win MR"] = own.Best,
            ["Reward Grade"] = Standings.GradeOf(call.Db, own),
            ["Reward Second"] = (int)(Turnovers.StartOfWeek(call.Now).AddDays(7) - call.Now).TotalSeconds,
            ["Rank Second"] = RankPage.SecondsToHour(call.Now),
        };
        return new Reply(head)
            .Table(Standings.Ladder(call.Db, call.World, own.League))
            .Table(Standings.Ladder(call.Db, call.World, null))
            .Table(MeleeRewards.RowOf(hero));
    }

    [Answers(KQ_API.kq_arena_load_charbase)]
    public static Reply LoadBase(WebCall call)
    {
        Account.OfCaller(call);
        return Reply.Bare().Table(Hero.Any(call.Service, call.Long("lCharNo")) is not { } hero ? [] :
        [
            new Row { ["Account No"] = hero.Account, ["Char No"] = hero.Serial, ["Exp"] = hero.Experience, ["Class ID"] = hero.ClassId },
        ]);
    }

    [Answers(KQ_API.kq_arena_load_charpowerinfo)]
    [Answers(KQ_API.kq_load_arena_champion_info)]
    [Answers(KQ_API.kq_hall_of_honor_detailinfo)]
    public static Reply LoadDetail(WebCall call)
    {
        Account.OfCaller(call);
        return FriendLists.AddProfile(Reply.Bare(), Hero.Any(call.Service, call.Long("lCharNo")) ?? throw new Refusal());
    }

    [Answers(KQ_API.kq_1vs1arena_check_fee, RunsAgain = true)]
    public static Reply CheckFee(WebCall call)
    {
        var hero = Entrant(call);
        var (ledger, (currency, price, whenShort)) = (call.LedgerOf(hero.Account), Fee(call, FeeType(call, "btFeeType")));
        Refusal.Unless(ledger.Amount(currency) >= price, whenShort);
        var row = Seek(call, hero);
        row["Point"] = Standings.Of(call.Db, hero).Points;
        return new Reply().Table(row).Table(Balances(ledger));
    }

    [Answers(KQ_API.kq_1vs1arena_waiting, RunsAgain = true)]
    public static Reply Wait(WebCall call)
    {
        var hero = Entrant(call);
        var ledger = call.LedgerOf(hero.Account);
        var fees = new[] { Fee(call, KQ_ShopPriceType.arenakey), Fee(call, KQ_ShopPriceType.odin) };
        Refusal.Unless(fees.Any(fee => ledger.Amount(fee.Currency) >= fee.Price), KeyShort);
        return new Reply(Seek(call, hero));
    }

    [Answers(KQ_API.kq_1vs1arena_bot)]
    public static Reply FindCopy(WebCall call)
    {
        var (hero, matchmaker) = (Entrant(call), call.Service.Rooms.Matchmaker);
        if (matchmaker.PairingOf(hero.Account) is { } pairing)
            return new Reply(MatchRow(call, hero, pairing));

        matchmaker.Leave(hero.Account);
        if (DrawCopy(call, hero) is not { } copy)
            return new Reply(MatchRow(call, hero, null));

        var entry = new ArenaEntry(hero.Account, hero.Serial, matchmaker.NextSerial(), copy.Serial, IsLive: false).Open(call.Service);
        var head = new Row { ["Target No"] = 0, ["Serial No"] = entry.Serial, ["NickName"] = NicknameOf(call, copy.Account) };
        return FriendLists.AddProfile(new Reply(head), copy);
    }

    [Answers(KQ_API.kq_1vs1arena_cancel)]
    public static Reply Cancel(WebCall call)
    {
        var (account, matchmaker) = (Account.HeldBy(call).Serial, call.Service.Rooms.Matchmaker);
        Refusal.Unless(matchmaker.PairingOf(account) is not { IsGranted: true });
        matchmaker.Leave(account);
        return new Reply();
    }

    [Answers(KQ_API.kq_1vs1arena_start_payment)]
    public static Reply Pay(WebCall call)
    {
        var (hero, type) = (Entrant(call), FeeType(call, "btPayType"));
        var entry = call.Byte("btTutorial") != 0
            ? new ArenaEntry(hero.Account, hero.Serial, 0, hero.Serial, IsLive: false).Open(call.Service)
            : EntryOf(call, hero, "iSerialNo");
        Refusal.Unless(!entry.IsSettled && (entry.Paid != null || entry.Won != false));
        var (ledger, (currency, price, whenShort)) = (call.LedgerOf(hero.Account), Fee(call, type));
        ledger.Charge(currency, entry.Paid != null || TutorialForms.IsFree(call, hero, TutorialForms.Arena) ? 0 : price, whenShort);
        if (entry.Paid == null)
            (entry with { Paid = type }).Save(call.Db);
        call.Service.Rooms.Matchmaker.Leave(hero.Account);

        return new Reply().Table(Balances(ledger));
    }

    [Answers("kq_1vs1arena_begin")]
    public static Reply Begin(WebCall call)
    {
        ArenaEntry.MarkBegun(call.Db, Account.HeldBy(call).Serial, call.Int("iSerialNo"));
        return new Reply();
    }

    [Answers(KQ_API.kq_1vs1arena_result)]
    public static Reply Finish(WebCall call)
    {
        var hero = Hero.HeldBy(call);
        var (entry, ledger) = (EntryOf(call, hero, "iArenaSerialNo"), call.LedgerOf(hero.Account));
        Refusal.Unless(entry.Paid != null);
        if (!entry.IsSettled)
            entry = entry.Settle(ledger, call.Byte("btWin") != 0);

        var own = Standings.Of(call.Db, hero);
        var verdict = new Row
        {
            ["League"] = own.League,
            ["Win Count"] = entry.WinCount,
            ["Gain Point"] = entry.Gain,
            ["Gain Total"] = entry.Gain + (entry.Won == true ? entry.Bonus : 0),
            ["Point"] = own.Points,
            ["Result Win"] = entry.Won,
        };
        return new Reply(verdict).Table(ledger.RowOf(fame), ledger.RowOf(hp_potion));
    }

    [Answers(KQ_API.kq_1vs1arena_win_maintain)]
    public static Reply KeepStreak(WebCall call)
    {
        var entry = ArenaEntry.Of(call.Db, Account.HeldBy(call).Serial);
        Refusal.Unless(entry is { IsSettled: true, Won: false, WinCount: > 1 } && entry.Serial == call.Int("iSerialNo"));
        var ledger = call.LedgerOf(entry.Account);

        // Who has not heard that it is kept asks again.
        if (entry.IsKept)
            return new Reply().Table(ledger.RowOf(odin));

        ledger.Charge(odin, ArenaStreak.Price, OdinShort);
        (entry with { IsKept = true }).Save(call.Db);
        var own = Standings.AddPoints(Hero.Any(call.Service, entry.Character)!, entry.Bonus);
        Standings.Save(call.Db, own with { Streak = entry.WinCount });
        return new Reply().Table(ledger.ChangedResources);
    }

    private static Hero Entrant(WebCall call)
    {
        var hero = Hero.HeldBy(call);
        Refusal.Unless(StageRun.RowOf(ArenaMatching.StageID) is { } stage && StageRecords.HasCleared(hero, stage.a_vRequired));
        return hero;
    }

    private static ArenaEntry EntryOf(WebCall call, Hero hero, string parameter) =>
        ArenaEntry.Of(call.Db, hero.Account) is { } entry && (entry.Character, entry.Serial) == (hero.Serial, call.Int(parameter))
            ? entry
            : throw new Refusal();

    private static KQ_ShopPriceType FeeType(WebCall call, string parameter) => call.Byte(parameter) switch
    {
        ArenaMatching.KeyFee => KQ_ShopPriceType.arenakey,
        ArenaMatching.OdinFee => KQ_ShopPriceType.odin,
        _ => throw new Refusal(),
    };

    private static (KQ_ResourceType Currency, int Price, int WhenShort) Fee(WebCall call, KQ_ShopPriceType type) =>
        ArenaEntry.Terms(call.Service, type) is [var row, ..]
            ? (row.Currency!.Value, row.Price, type == KQ_ShopPriceType.odin ? OdinShort : KeyShort)
            : throw new Refusal();

    /// <summary>An abandoned match may have been settled, or its fee returned, on the way here.</summary>
    private static List<Row> Balances(Ledger ledger) => [.. ((KQ_ResourceType[])[arena_key, odin, fame, hp_potion]).Select(ledger.RowOf)];

    private static Row Seek(WebCall call, Hero hero)
    {
        ArenaEntry.CloseAbandoned(call.Service, hero.Account);
        return MatchRow(call, hero, call.Service.Rooms.Matchmaker.Seek(hero, call.World));
    }

    private static Row MatchRow(WebCall call, Hero hero, Pairing? pairing) => new()
    {
        ["Target No"] = pairing?.Against(hero.Account).Character ?? 0,
        ["Serial No"] = pairing?.Serial ?? 0,
        ["NickName"] = pairing == null ? "" : NicknameOf(call, pairing.Against(hero.Account).Account),
    };

    private static Hero? DrawCopy(WebCall call, Hero hero)
    {
        static int RatingOf(Hero one) => one.Record.a_vAverageRating?.a_iID ?? 0;
        var near = call.Db
            .Column<long>($"""
                SELECT character.serial FROM character JOIN account ON account.serial = character.account
                WHERE world = {call.World} AND nickname IS NOT NULL AND account <> {hero.Account}
                    AND character.serial <> {ArenaEntry.Of(call.Db, hero.Account)?.Opponent ?? 0}
                ORDER BY abs(exp - {hero.Experience}) LIMIT {CopiesToRate}
                """)
            .Select(serial => Hero.Any(call.Service, serial)!)
            .OrderBy(other => Math.Abs(RatingOf(other) - RatingOf(hero)))
            .Take(CopiesToDrawFrom)
            .ToList();
        return near.Count == 0 ? null : near[Chance.Range(0, near.Count)];
    }

    private static string NicknameOf(WebCall call, long account) => Account.Any(call.Db, account)?.Nickname ?? "";
}
