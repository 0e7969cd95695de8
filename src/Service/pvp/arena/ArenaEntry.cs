using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

/// <summary>
/// An account's side of its latest match, from the pairing over the payment to the verdict. It outlives a restart.
/// </summary>
/// <param name="Serial">0 for the tutorial's match, which is unrated.</param>
/// <param name="Opponent">His character.</param>
/// <param name="Paid">With what; none until then.</param>
/// <param name="Won">None until the room has decided or the match is settled.</param>
/// <param name="WinCount">The streak after a win, or the one that a defeat broke.</param>
/// <param name="Gain">The points without the streak's bonus.</param>
/// <param name="HasBegun">The player knows that he has paid, or has come into the ring. Until then the match costs him
/// nothing.</param>
internal sealed record ArenaEntry(
    long Account,
    long Character,
    int Serial,
    long Opponent,
    bool IsLive,
    KQ_ShopPriceType? Paid = null,
    bool? Won = null,
    bool IsSettled = false,
    int WinCount = 0,
    int Gain = 0,
    bool IsKept = false,
    bool HasBegun = false
)
{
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
    internal const string Begun = "ALTER TABLE arena_entry ADD COLUMN begun INTEGER NOT NULL DEFAULT 1";

    public int Bonus => ArenaStreak.BonusOf(WinCount);

    public static ArenaEntry? Of(Database db, long account) =>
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

    /// <summary>The rows of the catalogue that say what a match so paid costs and brings.</summary>
    public static List<ShopRow> Terms(LocalService service, KQ_ShopPriceType fee) =>
        [.. Catalogue.Rows(service).Where(row => row.Tab == KQ_ShopTabType.Arena && row.PriceType == fee)];

    /// <summary>
    /// A match that was begun and never reported is lost, unless its room has decided otherwise. The tutorial's is not:
    /// it can be tried again.
    /// </summary>
    public static void CloseAbandoned(LocalService service, long account)
    {
        ReturnUnbegun(service, account);
        if (Of(service.Db, account) is { Paid: not null, IsSettled: false, Serial: not 0 } entry)
            entry.Settle(new Ledger(service, account, "arena match left"), claimsWin: false);
    }

    public static void MarkBegun(Database db, long account, int serial) =>
        db.Execute(
            $"UPDATE arena_entry SET begun = 1 WHERE account = {account} AND serial = {serial} AND paid IS NOT NULL"
        );

    /// <summary>The answer to the payment was lost, and the player has gone on without the match.</summary>
    [EventListener]
    internal static void ReturnUnbegun(AccountLoggedIn login) => ReturnUnbegun(login.Service, login.Account.Serial);

    /// <summary>Takes the place of the account's earlier match.</summary>
    public ArenaEntry Open(LocalService service)
    {
        CloseAbandoned(service, Account);
        return Save(service.Db);
    }

    public ArenaEntry Save(Database db)
    {
        db.Execute(
            $"""
            INSERT OR REPLACE INTO arena_entry
                (account, character, serial, opponent, live, paid, won, settled, win_count, gain, kept, begun)
            VALUES ({Account}, {Character}, {Serial}, {Opponent}, {IsLive}, {Paid}, {Won}, {IsSettled}, {WinCount}, {Gain}, {IsKept},
                {HasBegun})
            """
        );
        return this;
    }

    /// <summary>
    /// For a live match that its room has decided: whoever has fought in it is paid, also if his game has gone.
    /// </summary>
    public static void Decide(LocalService service, long account, int serial, bool won)
    {
        if (Of(service.Db, account) is not { IsLive: true, Won: null } entry || entry.Serial != serial)
            return;

        entry = (entry with { Won = won }).Save(service.Db);
        if (entry is { Paid: not null, HasBegun: true, IsSettled: false })
            entry.Settle(new Ledger(service, account, "arena match"), won);
    }

    /// <summary>Who reports a live match that its room has not decided has left it.</summary>
    public ArenaEntry Settle(Ledger ledger, bool claimsWin)
    {
        var (service, db) = (ledger.Service, ledger.Service.Db);
        if (IsLive && Won == null)
        {
            service.RoomServer.GetRooms<ArenaRules>().Find(room => room.Serial == Serial)?.Defeat(Account);
            if (Of(db, Account) is { IsSettled: true } decided)
                return decided;
        }

        bool won = Won ?? (claimsWin && !IsLive);
        var terms = Terms(service, Paid!.Value);
        int Share(KQ_ShopGoodsType goods) => (terms.FindLast(row => row.Goods == goods)?.Count ?? 0) * (won ? 2 : 1);
        ledger.Pay(fame, Share(KQ_ShopGoodsType.FamePoint));
        ledger.Pay(hp_potion, Share(KQ_ShopGoodsType.potion));
        var settled = this with { Won = won, IsSettled = true };
        if (Serial == 0)
        {
            TutorialProgress.Finish(db, Account, TutorialProgress.Arena);
            return settled.Save(db);
        }

        var before = ArenaStandings.Of(db, Hero.FindById(service, Character)!);
        settled = settled with { WinCount = before.Streak + (won ? 1 : 0), Gain = Share(KQ_ShopGoodsType.ArenaPoint) };
        ArenaStandings.Save(
            db,
            won
                ? before with
                {
                    Points = before.Points + settled.Gain + settled.Bonus,
                    Wins = before.Wins + 1,
                    Streak = settled.WinCount,
                }
                : before with
                {
                    Points = before.Points + settled.Gain,
                    Losses = before.Losses + 1,
                    Streak = 0,
                }
        );
        return settled.Save(db);
    }

    private static void ReturnUnbegun(LocalService service, long account)
    {
        if (Of(service.Db, account) is not { Paid: { } fee, IsSettled: false, HasBegun: false, Serial: not 0 } entry)
            return;

        // A key that has come back meanwhile has taken its place.
        var price = Terms(service, fee)[0];
        new Ledger(service, account, "arena match not begun").Pay(price.Currency!.Value, price.Price);
        (entry with { Paid = null }).Save(service.Db);
    }
}
