using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

/// <summary>
/// The latest arena duel of an account, from the choice of the opponent to the result. It is stored, so a duel goes on
/// after a restart of the service.
/// </summary>
/// <param name="Character">Serial of the player's hero.</param>
/// <param name="Serial">Number of the duel. 0 for the duel of the tutorial, which gives no points.</param>
/// <param name="Opponent">Serial of the opponent's hero.</param>
/// <param name="IsAgainstPlayer">True if the opponent is a player, false for a hero that the client's AI plays.</param>
/// <param name="PaidWith">What the player has paid the fee with, or null if they have not paid yet.</param>
/// <param name="IsWon">Null until the duel is decided.</param>
/// <param name="IsClosed">True if the rewards have been paid.</param>
/// <param name="WinCount">The streak after a win, or the streak that a loss has ended.</param>
/// <param name="GainedPoints">Points for the duel, without the bonus for the streak.</param>
/// <param name="IsStreakKept">True if the player has paid to keep the streak after a loss.</param>
/// <param name="HasBegun">True if the client knows that the fee is paid, or the player has entered the duel's room.
/// Before that, the player gets the fee back if the duel does not take place.</param>
internal sealed record ArenaEntry(
    long Account,
    long Character,
    int Serial,
    long Opponent,
    bool IsAgainstPlayer,
    KQ_ShopPriceType? PaidWith = null,
    bool? IsWon = null,
    bool IsClosed = false,
    int WinCount = 0,
    int GainedPoints = 0,
    bool IsStreakKept = false,
    bool HasBegun = false
)
{
    public const int TutorialSerial = 0;

    [Migration("arena_entry")]
    internal const string Tables = """
        CREATE TABLE arena_entry (
            account INTEGER PRIMARY KEY REFERENCES account,
            character INTEGER NOT NULL REFERENCES character ON DELETE CASCADE,
            serial INTEGER NOT NULL,
            opponent INTEGER NOT NULL,
            live INTEGER NOT NULL,
            paid INTEGER,
            won INTEGER,
            settled INTEGER NOT NULL,
            win_count INTEGER NOT NULL,
            gain INTEGER NOT NULL,
            kept INTEGER NOT NULL)
        """;

    [Migration("arena_entry.begun", After = "arena_entry")]
    internal const string BegunColumn = "ALTER TABLE arena_entry ADD COLUMN begun INTEGER NOT NULL DEFAULT 1";

    /// <summary>Points that a win brings in addition, for the streak.</summary>
    public int StreakBonus => ArenaStreak.BonusOf(WinCount);

    private bool IsTutorial => Serial == TutorialSerial;

    /// <summary>Returns the latest duel of an account, or null if it has never had one.</summary>
    public static ArenaEntry? Find(Database db, long account) =>
        db.Query($"SELECT * FROM arena_entry WHERE account = {account}", row => new ArenaEntry(
                account,
                row.Long("character"),
                row.Int("serial"),
                row.Long("opponent"),
                row.Flag("live"),
                (KQ_ShopPriceType?)row.Get<int?>("paid"),
                row.Get<bool?>("won"),
                row.Flag("settled"),
                row.Int("win_count"),
                row.Int("gain"),
                row.Flag("kept"),
                row.Flag("begun")
            ))
            .FirstOrDefault();

    /// <summary>
    /// Returns the rows of the shop that say what a duel costs and pays, if the fee is paid in a certain currency.
    /// </summary>
    public static List<ShopRow> GetShopRows(LocalService service, KQ_ShopPriceType fee) =>
        [.. Catalogue.Rows(service).Where(row => row.Tab == KQ_ShopTabType.Arena && row.PriceType == fee)];

    /// <summary>
    /// Ends a duel that the player has begun but whose result the client never reported. It counts as lost, unless its
    /// room has decided otherwise. The tutorial is not ended, because the player can try it again.
    /// </summary>
    public static void EndAbandoned(LocalService service, long account)
    {
        RefundUnlessBegun(service, account);
        var entry = Find(service.Db, account);
        if (entry is { PaidWith: not null, IsClosed: false, IsTutorial: false })
            entry.Close(new Ledger(service, account, "arena match left"), claimsWin: false);
    }

    public static void MarkBegun(Database db, long account, int serial) =>
        db.Execute(
            $"UPDATE arena_entry SET begun = 1 WHERE account = {account} AND serial = {serial} AND paid IS NOT NULL"
        );

    /// <summary>
    /// Pays the fee back when the player logs in, if the reply to the payment was lost and the duel has not begun.
    /// </summary>
    [EventListener]
    internal static void RefundUnlessBegun(AccountLoggedIn login) =>
        RefundUnlessBegun(login.Service, login.Account.Serial);

    /// <summary>Stores a new duel, which replaces the account's earlier one.</summary>
    public ArenaEntry Open(LocalService service)
    {
        EndAbandoned(service, Account);
        return Save(service.Db);
    }

    /// <summary>Stores this duel as the latest one of the account, and returns it.</summary>
    public ArenaEntry Save(Database db)
    {
        db.Execute(
            $"""
            INSERT OR REPLACE INTO arena_entry
                (account, character, serial, opponent, live, paid, won, settled, win_count, gain, kept, begun)
            VALUES ({Account}, {Character}, {Serial}, {Opponent}, {IsAgainstPlayer}, {PaidWith}, {IsWon}, {IsClosed}, {WinCount},
                {GainedPoints}, {IsStreakKept}, {HasBegun})
            """
        );
        return this;
    }

    /// <summary>
    /// Stores the result of a duel between two players, as their room has seen it. Players who have fought are paid at
    /// once, also if they have closed the game since.
    /// </summary>
    public static void Decide(LocalService service, long account, int serial, bool isWon)
    {
        var entry = Find(service.Db, account);
        bool isUndecided = entry is { IsAgainstPlayer: true, IsWon: null } && entry.Serial == serial;
        if (!isUndecided)
            return;

        var decidedEntry = (entry! with { IsWon = isWon }).Save(service.Db);
        if (decidedEntry is { PaidWith: not null, HasBegun: true, IsClosed: false })
            decidedEntry.Close(new Ledger(service, account, "arena match"), isWon);
    }

    /// <summary>
    /// Tells the duel's room that the player has lost. The room then closes the duel of a player who has entered it or
    /// knows of the payment, and this returns the closed entry. Returns null if the caller still has to close the duel.
    /// </summary>
    private ArenaEntry? CloseInRoom(LocalService service)
    {
        var room = service.RoomServer.GetRooms<ArenaRules>().Find(rules => rules.Serial == Serial);
        room?.Defeat(Account);

        var entry = Find(service.Db, Account);
        return entry is { IsClosed: true } ? entry : null;
    }

    /// <summary>
    /// Ends a duel, pays its rewards and changes the hero's standing. Players who are still fighting another player
    /// give up and lose.
    /// </summary>
    /// <param name="claimsWin">True if the client reports a win. This counts only against an AI.</param>
    public ArenaEntry Close(Ledger ledger, bool claimsWin)
    {
        var service = ledger.Service;

        // The room decides a duel between two players, and then closes it by calling this method again. It does not if
        // it is gone, or if this player has not begun the duel.
        bool isStillFighting = IsAgainstPlayer && IsWon == null;
        var entryClosedByRoom = isStillFighting ? CloseInRoom(service) : null;
        if (entryClosedByRoom != null)
            return entryClosedByRoom;

        // Without a decision by the room, a duel between two players counts as lost.
        bool isWon = IsWon ?? (claimsWin && !IsAgainstPlayer);
        var closedEntry = this with { IsWon = isWon, IsClosed = true };
        ledger.Grant(fame, closedEntry.GetReward(service, KQ_ShopGoodsType.FamePoint));
        ledger.Grant(hp_potion, closedEntry.GetReward(service, KQ_ShopGoodsType.potion));

        // A duel of any kind also completes the tutorial.
        TutorialProgress.MarkFinished(service.Db, Account, KQ_TutorialTYPE.Arena);
        if (!IsTutorial)
            closedEntry = closedEntry.ChangeStanding(service);
        return closedEntry.Save(service.Db);
    }

    /// <summary>
    /// Adds the result of this duel to the hero's standing in the arena. Returns the duel with the streak and points
    /// that the client shows.
    /// </summary>
    private ArenaEntry ChangeStanding(LocalService service)
    {
        var standing = ArenaStandings.GetStanding(service.Db, Hero.FindById(service, Character)!);
        var entry = this with
        {
            WinCount = IsWon == true ? standing.Streak + 1 : standing.Streak,
            GainedPoints = GetReward(service, KQ_ShopGoodsType.ArenaPoint),
        };
        ArenaStandings.Save(service.Db, entry.AddResultTo(standing));
        return entry;
    }

    /// <summary>Returns how much of something this duel pays. A win pays twice as much as a loss.</summary>
    private int GetReward(LocalService service, KQ_ShopGoodsType goods)
    {
        int amount = GetShopRows(service, PaidWith!.Value).FindLast(row => row.Goods == goods)?.Count ?? 0;
        return IsWon == true ? 2 * amount : amount;
    }

    /// <summary>Returns a hero's standing after this duel.</summary>
    private ArenaStanding AddResultTo(ArenaStanding standing) =>
        IsWon == true
            ? standing with
            {
                Points = standing.Points + GainedPoints + StreakBonus,
                Wins = standing.Wins + 1,
                Streak = WinCount,
            }
            : standing with
            {
                Points = standing.Points + GainedPoints,
                Losses = standing.Losses + 1,
                Streak = 0,
            };

    /// <summary>Pays the fee of a duel back that the player has paid for but not begun.</summary>
    private static void RefundUnlessBegun(LocalService service, long account)
    {
        var entry = Find(service.Db, account);
        bool canBeRefunded = entry is { PaidWith: not null, IsClosed: false, HasBegun: false, IsTutorial: false };
        if (!canBeRefunded)
            return;

        // If the player has the most keys possible by now, they get nothing more.
        var row = GetShopRows(service, entry!.PaidWith!.Value)[0];
        new Ledger(service, account, "arena match not begun").Grant(row.Currency!.Value, Catalogue.PriceOf(row));
        (entry with { PaidWith = null }).Save(service.Db);
    }
}
