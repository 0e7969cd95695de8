using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

/// <summary>
/// The arena's ladder as a player sees it, and his way from the search for an opponent to the verdict.
/// </summary>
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
        var hero = Hero.GetForRead(call);
        var own = ArenaStandings.Of(call.Db, hero);
        var head = new ReplyRow
        {
            ["League"] = own.League,
            ["Point"] = own.Points,
            ["Rank"] = ArenaStandings.PlaceOf(call.Db, own, inLeague: false),
            ["Win"] = own.Wins,
            ["Loss"] = own.Losses,
            ["Win CR"] = own.Streak,
            ["Win MR"] = own.Best,
            ["Reward Grade"] = ArenaStandings.GradeOf(call.Db, own),
            ["Reward Second"] = (int)(ResetSchedule.StartOfWeek(call.Now).AddDays(7) - call.Now).TotalSeconds,
            ["Rank Second"] = RankPage.SecondsToHour(call.Now),
        };
        return new Reply(head)
            .AddTable(ArenaStandings.Ladder(call.Db, call.World, own.League))
            .AddTable(ArenaStandings.Ladder(call.Db, call.World, null))
            .AddTable(MeleeRewards.RowOf(hero));
    }

    [Answers(KQ_API.kq_arena_load_charbase)]
    public static Reply LoadBase(WebCall call)
    {
        Account.GetCaller(call);
        return Reply
            .CreateWithoutResult()
            .AddTable(
                Hero.FindById(call.Service, call.Long("lCharNo")) is not { } hero
                    ? []
                    :
                    [
                        new ReplyRow
                        {
                            ["Account No"] = hero.Account,
                            ["Char No"] = hero.Serial,
                            ["Exp"] = hero.Experience,
                            ["Class ID"] = hero.ClassId,
                        },
                    ]
            );
    }

    [Answers(KQ_API.kq_arena_load_charpowerinfo)]
    [Answers(KQ_API.kq_load_arena_champion_info)]
    [Answers(KQ_API.kq_hall_of_honor_detailinfo)]
    public static Reply LoadDetail(WebCall call)
    {
        Account.GetCaller(call);
        return FriendLists.AddProfile(
            Reply.CreateWithoutResult(),
            Hero.FindById(call.Service, call.Long("lCharNo")) ?? throw new Refusal()
        );
    }

    [Answers(KQ_API.kq_1vs1arena_check_fee, IsIdempotent = true)]
    public static Reply CheckFee(WebCall call)
    {
        var hero = Entrant(call);
        var (ledger, (currency, price, whenShort)) = (
            call.LedgerOf(hero.Account),
            Fee(call, FeeType(call, "btFeeType"))
        );
        Refusal.ThrowUnless(ledger.Amount(currency) >= price, whenShort);
        var row = Seek(call, hero);
        row["Point"] = ArenaStandings.Of(call.Db, hero).Points;
        return new Reply().AddTable(row).AddTable(Balances(ledger));
    }

    [Answers(KQ_API.kq_1vs1arena_waiting, IsIdempotent = true)]
    public static Reply Wait(WebCall call)
    {
        var hero = Entrant(call);
        var ledger = call.LedgerOf(hero.Account);
        var fees = new[] { Fee(call, KQ_ShopPriceType.arenakey), Fee(call, KQ_ShopPriceType.odin) };
        Refusal.ThrowUnless(fees.Any(fee => ledger.Amount(fee.Currency) >= fee.Price), KeyShort);
        return new Reply(Seek(call, hero));
    }

    [Answers(KQ_API.kq_1vs1arena_bot)]
    public static Reply FindCopy(WebCall call)
    {
        var (hero, matchmaker) = (Entrant(call), call.Service.RoomServer.Matchmaker);
        if (matchmaker.PairingOf(hero.Account) is { } pairing)
            return new Reply(MatchRow(call, hero, pairing));

        matchmaker.Leave(hero.Account);
        if (DrawCopy(call, hero) is not { } copy)
            return new Reply(MatchRow(call, hero, null));

        var entry = new ArenaEntry(hero.Account, hero.Serial, matchmaker.NextSerial(), copy.Serial, IsLive: false).Open(
            call.Service
        );
        var head = new ReplyRow
        {
            ["Target No"] = 0,
            ["Serial No"] = entry.Serial,
            ["NickName"] = NicknameOf(call, copy.Account),
        };
        return FriendLists.AddProfile(new Reply(head), copy);
    }

    [Answers(KQ_API.kq_1vs1arena_cancel)]
    public static Reply Cancel(WebCall call)
    {
        var (account, matchmaker) = (Account.GetForUpdate(call).Serial, call.Service.RoomServer.Matchmaker);
        Refusal.ThrowUnless(matchmaker.PairingOf(account) is not { IsGranted: true });
        matchmaker.Leave(account);
        return new Reply();
    }

    [Answers(KQ_API.kq_1vs1arena_start_payment)]
    public static Reply Pay(WebCall call)
    {
        var (hero, type) = (Entrant(call), FeeType(call, "btPayType"));
        var entry =
            call.Byte("btTutorial") != 0
                ? new ArenaEntry(hero.Account, hero.Serial, 0, hero.Serial, IsLive: false).Open(call.Service)
                : EntryOf(call, hero, "iSerialNo");
        Refusal.ThrowUnless(!entry.IsSettled && (entry.Paid != null || entry.Won != false));
        var (ledger, (currency, price, whenShort)) = (call.LedgerOf(hero.Account), Fee(call, type));
        ledger.Charge(
            currency,
            entry.Paid != null || TutorialProgress.IsFree(call, hero, TutorialProgress.Arena) ? 0 : price,
            whenShort
        );
        if (entry.Paid == null)
            (entry with { Paid = type }).Save(call.Db);
        call.Service.RoomServer.Matchmaker.Leave(hero.Account);

        return new Reply().AddTable(Balances(ledger));
    }

    [Answers("kq_1vs1arena_begin")]
    public static Reply Begin(WebCall call)
    {
        ArenaEntry.MarkBegun(call.Db, Account.GetForUpdate(call).Serial, call.Int("iSerialNo"));
        return new Reply();
    }

    [Answers(KQ_API.kq_1vs1arena_result)]
    public static Reply Finish(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var (entry, ledger) = (EntryOf(call, hero, "iArenaSerialNo"), call.LedgerOf(hero.Account));
        Refusal.ThrowUnless(entry.Paid != null);
        if (!entry.IsSettled)
            entry = entry.Settle(ledger, call.Byte("btWin") != 0);

        var own = ArenaStandings.Of(call.Db, hero);
        var verdict = new ReplyRow
        {
            ["League"] = own.League,
            ["Win Count"] = entry.WinCount,
            ["Gain Point"] = entry.Gain,
            ["Gain Total"] = entry.Gain + (entry.Won == true ? entry.Bonus : 0),
            ["Point"] = own.Points,
            ["Result Win"] = entry.Won,
        };
        return new Reply(verdict).AddTable(ledger.RowOf(fame), ledger.RowOf(hp_potion));
    }

    [Answers(KQ_API.kq_1vs1arena_win_maintain)]
    public static Reply KeepStreak(WebCall call)
    {
        var entry = ArenaEntry.Of(call.Db, Account.GetForUpdate(call).Serial);
        Refusal.ThrowUnless(
            entry is { IsSettled: true, Won: false, WinCount: > 1 } && entry.Serial == call.Int("iSerialNo")
        );
        var ledger = call.LedgerOf(entry.Account);

        // Who has not heard that it is kept asks again.
        if (entry.IsKept)
            return new Reply().AddTable(ledger.RowOf(odin));

        ledger.Charge(odin, ArenaStreak.Price, OdinShort);
        (entry with { IsKept = true }).Save(call.Db);
        var own = ArenaStandings.AddPoints(Hero.FindById(call.Service, entry.Character)!, entry.Bonus);
        ArenaStandings.Save(call.Db, own with { Streak = entry.WinCount });
        return new Reply().AddTable(ledger.ChangedResources);
    }

    private static Hero Entrant(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        Refusal.ThrowUnless(
            StageRun.FindStageData(ArenaMatching.StageID) is { } stage
                && StageRecords.HasCleared(hero, stage.a_vRequired)
        );
        return hero;
    }

    private static ArenaEntry EntryOf(WebCall call, Hero hero, string parameter) =>
        ArenaEntry.Of(call.Db, hero.Account) is { } entry
        && (entry.Character, entry.Serial) == (hero.Serial, call.Int(parameter))
            ? entry
            : throw new Refusal();

    private static KQ_ShopPriceType FeeType(WebCall call, string parameter) =>
        call.Byte(parameter) switch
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
    private static List<ReplyRow> Balances(Ledger ledger) =>
        [.. ((KQ_ResourceType[])[arena_key, odin, fame, hp_potion]).Select(ledger.RowOf)];

    private static ReplyRow Seek(WebCall call, Hero hero)
    {
        ArenaEntry.CloseAbandoned(call.Service, hero.Account);
        return MatchRow(call, hero, call.Service.RoomServer.Matchmaker.Seek(hero, call.World));
    }

    private static ReplyRow MatchRow(WebCall call, Hero hero, Pairing? pairing) =>
        new()
        {
            ["Target No"] = pairing?.Against(hero.Account).Character ?? 0,
            ["Serial No"] = pairing?.Serial ?? 0,
            ["NickName"] = pairing == null ? "" : NicknameOf(call, pairing.Against(hero.Account).Account),
        };

    private static Hero? DrawCopy(WebCall call, Hero hero)
    {
        static int RatingOf(Hero one) => one.Record.a_vAverageRating?.a_iID ?? 0;
        var near = call
            .Db.QueryColumn<long>(
                $"""
                SELECT character.serial FROM character JOIN account ON account.serial = character.account
                WHERE world = {call.World} AND nickname IS NOT NULL AND account <> {hero.Account}
                    AND character.serial <> {ArenaEntry.Of(call.Db, hero.Account)?.Opponent ?? 0}
                ORDER BY abs(exp - {hero.Experience}) LIMIT {CopiesToRate}
                """
            )
            .Select(serial => Hero.FindById(call.Service, serial)!)
            .OrderBy(other => Math.Abs(RatingOf(other) - RatingOf(hero)))
            .Take(CopiesToDrawFrom)
            .ToList();
        return near.Count == 0 ? null : near[LocalRandom.Range(0, near.Count)];
    }

    private static string NicknameOf(WebCall call, long account) => Account.FindById(call.Db, account)?.Nickname ?? "";
}
