using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

/// <summary>An account's side of its latest match, from the pairing over the payment to the verdict. It outlives a restart.</summary>
/// <param name="Serial">0 for the tutorial's match, which is unrated.</param>
/// <param name="Opponent">His character.</param>
/// <param name="Paid">With what; none until then.</param>
/// <param name="Won">None until the room has decided or the match is settled.</param>
/// <param name="WinCount">The streak after a win, or the one that a defeat broke.</param>
/// <param name="Gain">The points without the streak's bonus.</param>
internal sealed record ArenaEntry(
    long Account, long Character, int Serial, long Opponent, bool IsLive, KQ_ShopPriceType? Paid = null, bool? Won = null,
    bool IsSettled = false, int WinCount = 0, int Gain = 0, bool IsKept = false)
{
    [SchemaStep("arena_entry")]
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

    public int Bonus => KQ_ResultCtrl.StreakBonus(WinCount);

    public static ArenaEntry? Of(Database db, long account) => db.Query(
        $"SELECT *, coalesce(paid, -1) AS fee, coalesce(won, -1) AS verdict FROM arena_entry WHERE account = {account}",
        row => new ArenaEntry(
            account, row.Long("character"), row.Int("serial"), row.Long("opponent"), row.Flag("live"),
            row.Int("fee") < 0 ? null : (KQ_ShopPriceType)row.Int("fee"), row.Int("verdict") < 0 ? null : row.Int("verdict") == 1,
            row.Flag("settled"), row.Int("win_count"), row.Int("gain"), row.Flag("kept"))).FirstOrDefault();

    /// <summary>The rows of the catalogue that say what a match so paid costs and brings.</summary>
    public static List<ShopRow> Terms(LocalService service, KQ_ShopPriceType fee) =>
        [.. Catalogue.Rows(service).Where(row => row.Tab == KQ_ShopTabType.Arena && row.PriceType == fee)];

    /// <summary>A match that was paid for and never reported is lost, unless its room has decided otherwise.</summary>
    public static void CloseAbandoned(LocalService service, long account)
    {
        if (Of(service.Db, account) is { Paid: not null, IsSettled: false } entry)
            entry.Settle(new Ledger(service, account, "arena match left"), claimsWin: false);
    }

    /// <summary>Takes the place of the account's earlier match.</summary>
    public ArenaEntry Open(LocalService service)
    {
        CloseAbandoned(service, Account);
        return Save(service.Db);
    }

    public ArenaEntry Save(Database db)
    {
        db.Execute($"""
            INSERT OR REPLACE INTO arena_entry
            VALUES ({Account}, {Character}, {Serial}, {Opponent}, {IsLive}, {Paid}, {Won}, {IsSettled}, {WinCount}, {Gain}, {IsKept})
            """);
        return this;
    }

    /// <summary>Who reports a live match that its room has not decided has left it.</summary>
    public ArenaEntry Settle(Ledger ledger, bool claimsWin)
    {
        var (service, db) = (ledger.Service, ledger.Service.Db);
        bool won = Won ?? (claimsWin && !IsLive);
        if (IsLive && Won == null)
            service.Rooms.Of<ArenaRules>().Find(room => room.Serial == Serial)?.Defeat(Account);

        var terms = Terms(service, Paid!.Value);
        int Share(KQ_ShopGoodsType goods) => (terms.FindLast(row => row.Goods == goods)?.Count ?? 0) * (won ? 2 : 1);
        ledger.Pay(fame, Share(KQ_ShopGoodsType.FamePoint));
        ledger.Pay(hp_potion, Share(KQ_ShopGoodsType.potion));
        var settled = this with { Won = won, IsSettled = true };
        if (Serial == 0)
            return settled.Save(db);

        var before = Standings.Of(db, Hero.Any(service, Character)!);
        settled = settled with { WinCount = before.Streak + (won ? 1 : 0), Gain = Share(KQ_ShopGoodsType.ArenaPoint) };
        Standings.Save(db, won
            ? before with { Points = before.Points + settled.Gain + settled.Bonus, Wins = before.Wins + 1, Streak = settled.WinCount }
            : before with { Points = before.Points + settled.Gain, Losses = before.Losses + 1, Streak = 0 });
        return settled.Save(db);
    }
}
