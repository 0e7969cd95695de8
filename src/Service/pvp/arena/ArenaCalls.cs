using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

/// <summary>
/// Web calls of the arena: its rankings, and a player's way from the search for an opponent to the result of the duel.
/// </summary>
internal static class ArenaCalls
{
    /// <summary>Number of heroes from whom an AI opponent is drawn.</summary>
    private const int CandidateCount = 3;

    /// <summary>How many heroes with a similar experience are compared by their rating.</summary>
    private const int HeroesToRate = 16;

    /// <summary>
    /// How much a win raises the rating of the next AI opponents, and a loss lowers it. A difference of three often
    /// decides a duel.
    /// </summary>
    private const int RatingsPerWin = 2;

    /// <summary>The price of a duel in one currency, and the result if a player has too little of it.</summary>
    private sealed record Fee(KQ_ResourceType Currency, int Price, int ErrorCode);

    /// <summary>
    /// Returns what the arena's menu shows: the hero's standing, the rankings of the hero's league and of the whole
    /// world, and the hero's free fight. Rewards are paid every week, and rankings are updated every hour, so the reply
    /// says how long that still takes.
    /// </summary>
    [Answers(KQ_API.kq_1vs1arena_info)]
    public static Reply LoadStandings(WebCall call)
    {
        var hero = Hero.GetForRead(call);
        var standing = ArenaStandings.GetStanding(call.Db, hero);
        var nextReward = ResetSchedule.StartOfWeek(call.Now).AddDays(7);
        var head = new ReplyRow
        {
            ["League"] = standing.League,
            ["Point"] = standing.Points,
            ["Rank"] = ArenaStandings.RankOf(call.Db, standing, inLeague: false),
            ["Win"] = standing.Wins,
            ["Loss"] = standing.Losses,
            ["Win CR"] = standing.Streak,
            ["Win MR"] = standing.LongestStreak,
            ["Reward Grade"] = ArenaStandings.RewardGradeOf(call.Db, standing),
            ["Reward Second"] = (int)(nextReward - call.Now).TotalSeconds,
            ["Rank Second"] = RankPage.SecondsToNextHour(call.Now),
        };
        return new Reply(head)
            .AddTable(ArenaStandings.LoadRanking(call.Db, call.World, standing.League))
            .AddTable(ArenaStandings.LoadRanking(call.Db, call.World, league: null))
            .AddTable(MeleeRewards.CreateRow(hero));
    }

    /// <summary>
    /// Returns the class and experience of any hero. The table is empty if the hero no longer exists.
    /// </summary>
    [Answers(KQ_API.kq_arena_load_charbase)]
    public static Reply LoadHero(WebCall call)
    {
        // Refuses callers who have not logged in.
        Account.GetCaller(call);
        var hero = Hero.FindById(call.Service, call.Long("lCharNo"));
        if (hero == null)
            return Reply.CreateWithoutResult().AddTable();

        var row = new ReplyRow
        {
            ["Account No"] = hero.Account,
            ["Char No"] = hero.Serial,
            ["Exp"] = hero.Experience,
            ["Class ID"] = hero.ClassId,
        };
        return Reply.CreateWithoutResult().AddTable(row);
    }

    [Answers(KQ_API.kq_arena_load_charpowerinfo)]
    [Answers(KQ_API.kq_load_arena_champion_info)]
    [Answers(KQ_API.kq_hall_of_honor_detailinfo)]
    public static Reply LoadProfile(WebCall call)
    {
        Account.GetCaller(call);
        var hero = Hero.FindById(call.Service, call.Long("lCharNo")) ?? throw new Refusal();
        return FriendLists.AddProfile(Reply.CreateWithoutResult(), hero);
    }

    /// <summary>Begins the search for an opponent, if the player can pay the chosen fee.</summary>
    [Answers(KQ_API.kq_1vs1arena_check_fee, RunsWhenRepeated = true)]
    public static Reply BeginSearch(WebCall call)
    {
        var hero = GetFighter(call);
        var ledger = call.LedgerOf(hero.Account);
        var fee = GetFee(call, ReadFeeType(call, "btFeeType"));
        Refusal.ThrowUnless(ledger.AmountOf(fee.Currency) >= fee.Price, fee.ErrorCode);

        return new Reply().AddTable(FindLiveOpponent(call, hero)).AddTable(CreateBalanceRows(ledger));
    }

    /// <summary>Continues the search for an opponent. The client repeats this call while it waits.</summary>
    [Answers(KQ_API.kq_1vs1arena_waiting, RunsWhenRepeated = true)]
    public static Reply ContinueSearch(WebCall call)
    {
        var hero = GetFighter(call);
        var ledger = call.LedgerOf(hero.Account);
        Fee[] fees = [GetFee(call, KQ_ShopPriceType.arenakey), GetFee(call, KQ_ShopPriceType.odin)];
        bool canPay = fees.Any(fee => ledger.AmountOf(fee.Currency) >= fee.Price);
        Refusal.ThrowUnless(canPay, KQ_AccountCtrl.NotEnoughArenaKeys);
        return new Reply(FindLiveOpponent(call, hero));
    }

    /// <summary>
    /// Ends the search after a while without an opponent. The player then fights against an AI that plays the hero of
    /// another player. The client creates this hero from the profile in the reply. If an opponent has been found in the
    /// meantime, the reply names them instead.
    /// </summary>
    [Answers(KQ_API.kq_1vs1arena_bot)]
    public static Reply ChooseAiOpponent(WebCall call)
    {
        var hero = GetFighter(call);
        var matchmaker = call.Service.RoomServer.Matchmaker;
        var pairing = matchmaker.FindPairing(hero.Account);
        if (pairing != null)
            return new Reply(CreateOpponentRow(call, hero, pairing));

        matchmaker.EndSearch(hero.Account);
        var opponent = DrawSimilarHero(call, hero);

        // Without a pairing, the row tells the client that there is no opponent.
        if (opponent == null)
            return new Reply(CreateOpponentRow(call, hero, pairing: null));

        int duelSerial = matchmaker.CreateSerial();
        StartAiDuel(hero, opponent, duelSerial);

        const int noLiveOpponent = 0;
        var head = new ReplyRow
        {
            ["Target No"] = noLiveOpponent,
            ["Serial No"] = duelSerial,
            ["NickName"] = NicknameOf(call, opponent.Account),
        };
        return FriendLists.AddProfile(new Reply(head), opponent);
    }

    /// <summary>Cancels the search for an opponent. This is refused once a duel has been opened.</summary>
    [Answers(KQ_API.kq_1vs1arena_cancel)]
    public static Reply CancelSearch(WebCall call)
    {
        long account = Account.GetForUpdate(call).Serial;
        var matchmaker = call.Service.RoomServer.Matchmaker;
        bool isDuelOpen = matchmaker.FindPairing(account) is { HasRoom: true };
        Refusal.ThrowUnless(!isDuelOpen);
        matchmaker.EndSearch(account);
        return new Reply();
    }

    /// <summary>
    /// Charges the fee of a duel, unless it has been paid already, and ends the search that has led to it. The duel of
    /// the tutorial is free until the player has finished it once.
    /// </summary>
    [Answers(KQ_API.kq_1vs1arena_start_payment)]
    public static Reply PayFee(WebCall call)
    {
        var hero = GetFighter(call);
        var feeType = ReadFeeType(call, "btPayType");
        bool isTutorial = call.Byte("btTutorial") != 0;
        var entry = isTutorial ? OpenTutorialDuel(call, hero) : GetEntry(call, hero, "iSerialNo");
        bool isPaid = entry.PaidWith != null;

        // If a player does not come in time, the room decides that they have lost, and it is too late to pay. If the
        // opponent has left instead, the player has won, and still pays to get the rewards.
        bool isLostWithoutFight = !isPaid && entry.IsWon == false;
        bool isOver = entry.IsClosed || isLostWithoutFight;
        Refusal.ThrowUnless(!isOver);

        var ledger = call.LedgerOf(hero.Account);
        if (!isPaid)
        {
            bool isFree = isTutorial && TutorialProgress.BeginAndCheckIfFree(call, hero, TutorialProgress.Arena);
            if (!isFree)
            {
                var fee = GetFee(call, feeType);
                ledger.Charge(fee.Currency, fee.Price, fee.ErrorCode);
            }

            var paidEntry = entry with { PaidWith = feeType };
            paidEntry.Save(call.Db);
        }

        call.Service.RoomServer.Matchmaker.EndSearch(hero.Account);
        return new Reply().AddTable(CreateBalanceRows(ledger));
    }

    /// <summary>
    /// Stores that the client knows of the payment and begins the duel. From now on, the fee is not paid back.
    /// </summary>
    [Answers("kq_1vs1arena_begin")]
    public static Reply Begin(WebCall call)
    {
        ArenaEntry.MarkBegun(call.Db, Account.GetForUpdate(call).Serial, call.Int("iSerialNo"));
        return new Reply();
    }

    /// <summary>
    /// Ends a duel and pays its rewards, unless its room has done so already. Returns the result in both cases.
    /// </summary>
    [Answers(KQ_API.kq_1vs1arena_result)]
    public static Reply Finish(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var entry = GetEntry(call, hero, "iArenaSerialNo");
        var ledger = call.LedgerOf(hero.Account);
        Refusal.ThrowUnless(entry.PaidWith != null);
        if (!entry.IsClosed)
            entry = entry.Close(ledger, claimsWin: call.Byte("btWin") != 0);

        var standing = ArenaStandings.GetStanding(call.Db, hero);
        int streakBonus = entry.IsWon == true ? entry.StreakBonus : 0;
        var row = new ReplyRow
        {
            ["League"] = standing.League,
            ["Win Count"] = entry.WinCount,
            ["Gain Point"] = entry.GainedPoints,
            ["Gain Total"] = entry.GainedPoints + streakBonus,
            ["Point"] = standing.Points,
            ["Result Win"] = entry.IsWon,
        };
        return new Reply(row).AddTable(ledger.ResourceRowOf(fame), ledger.ResourceRowOf(hp_potion));
    }

    /// <summary>
    /// Restores the streak of wins that the last duel has ended (its WinCount), for odin (the paid currency). The hero
    /// also gets the bonus points of the streak.
    /// </summary>
    [Answers(KQ_API.kq_1vs1arena_win_maintain)]
    public static Reply KeepStreak(WebCall call)
    {
        var entry = ArenaEntry.Find(call.Db, Account.GetForUpdate(call).Serial);
        bool hasEndedStreak = entry is { IsClosed: true, IsWon: false, WinCount: > 1 };
        Refusal.ThrowUnless(hasEndedStreak && entry!.Serial == call.Int("iSerialNo"));
        var ledger = call.LedgerOf(entry.Account);

        // If the first reply was lost, the client asks again, but the player has already paid.
        if (entry.IsStreakKept)
            return new Reply().AddTable(ledger.ResourceRowOf(odin));

        ledger.Charge(odin, ArenaStreak.Price, KQ_AccountCtrl.NotEnoughOdinForArena);
        var changedEntry = entry with { IsStreakKept = true };
        changedEntry.Save(call.Db);

        var hero = Hero.FindById(call.Service, entry.Character)!;
        var standing = ArenaStandings.AddPoints(hero, entry.StreakBonus);
        ArenaStandings.Save(call.Db, standing with { Streak = entry.WinCount });
        return new Reply().AddTable(ledger.ChangedResources);
    }

    /// <summary>Returns the hero of a call, and refuses if the arena is not unlocked for them.</summary>
    private static Hero GetFighter(WebCall call)
    {
        var hero = Hero.GetForUpdate(call);
        var stage = StageRun.FindStageData(ArenaMatching.StageID);
        Refusal.ThrowUnless(stage != null && StageRecords.HasCleared(hero, stage.a_vRequired));
        return hero;
    }

    /// <summary>Returns the duel that a parameter names. Refuses if it is not the latest duel of this hero.</summary>
    private static ArenaEntry GetEntry(WebCall call, Hero hero, string parameter)
    {
        var entry = ArenaEntry.Find(call.Db, hero.Account) ?? throw new Refusal();
        Refusal.ThrowUnless(entry.Character == hero.Serial && entry.Serial == call.Int(parameter));
        return entry;
    }

    /// <summary>Opens a duel against an AI, and gives it the strength that suits the player.</summary>
    private static void StartAiDuel(Hero hero, Hero opponent, int duelSerial)
    {
        var duel = new ArenaEntry(hero.Account, hero.Serial, duelSerial, opponent.Serial, IsAgainstPlayer: false);
        duel.Open(hero.Service);

        // The AI uses skills better than a new player. So it has none until the hero has won twice in a row.
        bool isExperienced = ArenaStandings.GetStanding(hero.Service.Db, hero).LongestStreak > 1;
        if (!isExperienced)
            UnequipSkills(opponent.Record);
    }

    private static ArenaEntry OpenTutorialDuel(WebCall call, Hero hero)
    {
        var entry = new ArenaEntry(
            hero.Account,
            hero.Serial,
            ArenaEntry.TutorialSerial,
            Opponent: hero.Serial,
            IsAgainstPlayer: false
        );
        return entry.Open(call.Service);
    }

    private static KQ_ShopPriceType ReadFeeType(WebCall call, string parameter) =>
        call.Byte(parameter) switch
        {
            ArenaMatching.KeyFee => KQ_ShopPriceType.arenakey,
            ArenaMatching.OdinFee => KQ_ShopPriceType.odin,
            _ => throw new Refusal(),
        };

    private static Fee GetFee(WebCall call, KQ_ShopPriceType type)
    {
        var row = ArenaEntry.GetShopRows(call.Service, type).FirstOrDefault() ?? throw new Refusal();
        int errorCode =
            type == KQ_ShopPriceType.odin ? KQ_AccountCtrl.NotEnoughOdinForArena : KQ_AccountCtrl.NotEnoughArenaKeys;
        return new Fee(row.Currency!.Value, Catalogue.PriceOf(row), errorCode);
    }

    /// <summary>
    /// Returns the rows of all resources that duels change. Also used for searches, because these can end an abandoned
    /// duel or pay a fee back.
    /// </summary>
    private static List<ReplyRow> CreateBalanceRows(Ledger ledger) =>
        [
            ledger.ResourceRowOf(arena_key),
            ledger.ResourceRowOf(odin),
            ledger.ResourceRowOf(fame),
            ledger.ResourceRowOf(hp_potion),
        ];

    private static ReplyRow FindLiveOpponent(WebCall call, Hero hero)
    {
        ArenaEntry.EndAbandoned(call.Service, hero.Account);
        var pairing = call.Service.RoomServer.Matchmaker.FindOpponent(hero, call.World);
        return CreateOpponentRow(call, hero, pairing);
    }

    /// <summary>Creates the row with the opponent of a pairing. Without a pairing, its numbers are 0.</summary>
    private static ReplyRow CreateOpponentRow(WebCall call, Hero hero, Pairing? pairing)
    {
        var opponent = pairing?.OpponentOf(hero.Account);
        return new ReplyRow
        {
            ["Target No"] = opponent?.Character ?? 0,
            ["Serial No"] = pairing?.Serial ?? 0,
            ["NickName"] = opponent == null ? "" : NicknameOf(call, opponent.Account),
        };
    }

    /// <summary>
    /// Takes all attack skills from a copy of a hero, except that of the weapon. Don't save the hero afterwards.
    /// </summary>
    private static void UnequipSkills(KQ_CharacterDB copy)
    {
        for (var group = KQ_SkillGroup.TakeDown; group <= KQ_SkillGroup.Linked_Stun; group++)
            copy.EquipSkillOfGroup(vSkill: null, group);
        copy.EquipSkillOfGroup(vSkill: null, KQ_SkillGroup.Active_Ancient);
    }

    /// <summary>
    /// Draws a hero of another player with a similar rating. Each win of this week raises the wanted rating, and each
    /// loss lowers it, so after some matches, everybody wins about half of them. Returns null if there is no other
    /// hero.
    /// </summary>
    private static Hero? DrawSimilarHero(WebCall call, Hero hero)
    {
        // PERF: The whole record of a hero has to be loaded for a rating, so first choose by experience.
        var serials = FindHeroesWithSimilarExperience(call, hero);
        var standing = ArenaStandings.GetStanding(call.Db, hero);
        int wantedRating = RatingOf(hero) + (standing.Wins - standing.Losses) * RatingsPerWin;
        var candidates = serials
            .Select(serial => Hero.FindById(call.Service, serial)!)
            .OrderBy(other => Math.Abs(RatingOf(other) - wantedRating))
            .Take(CandidateCount)
            .ToList();
        return candidates.Count == 0 ? null : candidates[LocalRandom.Range(0, candidates.Count)];

        static int RatingOf(Hero hero) => hero.Record.a_vAverageRating?.a_iID ?? 0;
    }

    /// <summary>Returns heroes of other players, but not the last opponent.</summary>
    private static List<long> FindHeroesWithSimilarExperience(WebCall call, Hero hero)
    {
        long lastOpponent = ArenaEntry.Find(call.Db, hero.Account)?.Opponent ?? 0;
        return call.Db.QueryColumn<long>(
            $"""
            SELECT character.serial FROM character JOIN account ON account.serial = character.account
            WHERE world = {call.World} AND nickname IS NOT NULL AND account <> {hero.Account}
                AND character.serial <> {lastOpponent}
            ORDER BY abs(exp - {hero.Experience}) LIMIT {HeroesToRate}
            """
        );
    }

    private static string NicknameOf(WebCall call, long account) => Account.FindById(call.Db, account)?.Nickname ?? "";
}
