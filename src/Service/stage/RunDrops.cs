namespace Orvane.Service;

/// <summary>An item as the client has rolled it. Places without an option have the id 0.</summary>
internal sealed record Drop(int ItemId, KQ_ItemGradeType Grade, (int Id, float Rating)[] Options);

/// <summary>The items that the client reports of a run, held against the plan and the tables.</summary>
internal sealed class RunDrops(StageRun run)
{
    // An item waits here for the result, under a number below 0; one that a room has paid at once leaves its number and
    // serial.
    [Migration("stage_drop")]
    internal const string Tables = """
        CREATE TABLE stage_drop (
            run INTEGER NOT NULL REFERENCES stage_run ON DELETE CASCADE,
            number INTEGER NOT NULL,
            grade INTEGER NOT NULL,
            held TEXT,
            serial INTEGER,
            PRIMARY KEY (run, number))
        """;

    // Ratings are drawn in steps, and travel as text.
    private const float RatingSlack = 0.01f;

    private Database Db => run.Hero.Service.Db;

    private long Account => run.Hero.Account;

    /// <summary>
    /// The items that the stage's own group and the groups of its monsters hold for the hero's class.
    /// </summary>
    private List<KQ_ItemData> Droppable =>
        field ??= [
            .. LevelTables
                .Rows(run.Hero.Service, run.Stage, KQ_ChartType.Unit)
                .Select(row => KQ_ItemGroupData.GetItemGroupData(KQ_JSONCtrl.GetINT(row, "iDropGroup")))
                .Append(run.Stage.a_vDropGroup)
                .Distinct()
                .SelectMany(group => group?.a_vItemExtData ?? [])
                .Select(entry => entry.a_vItemData!)
                .Where(item => item.a_eType == KQ_ItemType.gear && run.Hero.Record.CheckClassCode(item.a_iClassCode)),
        ];

    /// <summary>
    /// A game that signs in has no result on its way, and a later run must not be paid the items of this one.
    /// </summary>
    [EventListener]
    public static void ForgetHeld(AccountLoggedIn login) =>
        login.Service.Db.Execute($"DELETE FROM stage_drop WHERE run = {login.Account.Serial} AND held IS NOT NULL");

    /// <summary>Keeps what can have dropped, in place of an earlier report.</summary>
    public void Hold(IEnumerable<Drop> drops)
    {
        Db.Execute($"DELETE FROM stage_drop WHERE run = {Account} AND held IS NOT NULL");
        var places = FreePlaces();
        Drop? leftOut = null;
        foreach (var (number, drop) in drops.Index())
        {
            if (places.Count == 0 || Admit(drop, places) is not { } item)
            {
                leftOut ??= drop;
                continue;
            }

            string held = Items.RowOf(item).Node.ToString();
            Db.Execute(
                $"INSERT INTO stage_drop (run, number, grade, held) VALUES ({Account}, {-1 - number}, {drop.Grade}, {held})"
            );
        }

        // One line for all, or a long report would fill the log.
        if (leftOut != null)
            Complain(leftOut);
    }

    public void GrantHeld(Ledger ledger)
    {
        foreach (
            string held in Db.QueryColumn<string>(
                $"SELECT held FROM stage_drop WHERE run = {Account} AND held NOT NULL ORDER BY rowid"
            )
        )
        {
            if (Items.FromRow(JsonNode.Parse(held)!) is { } item)
                ledger.Grant(run.Hero, item);
        }
    }

    /// <summary>
    /// Gives the item's serial, the same for a number that comes again; 0 when it did not go into the bag.
    /// </summary>
    public long GrantOnce(Ledger ledger, int number, Drop drop)
    {
        if (
            Db.QueryScalar<long?>(
                $"SELECT serial FROM stage_drop WHERE run = {Account} AND number = {number} AND held IS NULL"
            ) is
            { } known
        )
        {
            return known;
        }
        // What a free run brings is kept for its result, which comes but once.
        if (run.IsSettled || run.IsFree || number < 0)
            return 0;
        if (Admit(drop, FreePlaces()) is not { } item || !RunLimits.TakeDrop(run))
        {
            Complain(drop);
            return 0;
        }

        long serial = ledger.Grant(run.Hero, item) ? item.a_lGUID : 0;
        Db.Execute(
            $"INSERT INTO stage_drop (run, number, grade, serial) VALUES ({Account}, {number}, {drop.Grade}, {serial})"
        );
        return serial;
    }

    /// <summary>The most gold that the planned drops which were not reported can have been sold for.</summary>
    public long MostSoldGold() =>
        FreePlaces()
            .CountBy(grade => grade)
            .Sum(places =>
                (long)places.Value
                * Droppable
                    .Select(row =>
                    {
                        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(row)!;
                        item.a_eGrade = places.Key;
                        return item.SalePrice;
                    })
                    .DefaultIfEmpty()
                    .Max()
            );

    // The lowest place that is good enough, so that the better ones stay for better items.
    private static bool Take(List<KQ_ItemGradeType> places, KQ_ItemGradeType grade)
    {
        int place = places.FindIndex(planned => planned >= grade);
        if (place >= 0)
            places.RemoveAt(place);
        return place >= 0;
    }

    /// <summary>The grades of the items that may still come, lowest first.</summary>
    private List<KQ_ItemGradeType> FreePlaces()
    {
        var places = run
            .Plan.SelectMany(drop => Enumerable.Repeat(drop.Grade, RunLimits.ItemsOfADrop(run, drop.Run)))
            .Order()
            .ToList();
        foreach (var grade in Db.QueryColumn<KQ_ItemGradeType>($"SELECT grade FROM stage_drop WHERE run = {Account}"))
            Take(places, grade);
        return places;
    }

    private void Complain(Drop drop) =>
        Log.Warning(
            $"Item {drop.ItemId} of grade {drop.Grade} is left out: stage {run.Stage.a_iID} can't have dropped it so."
        );

    private KQ_GearItem? Admit(Drop drop, List<KQ_ItemGradeType> places)
    {
        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(Droppable.Find(row => row.a_iID == drop.ItemId));
        if (
            item != null
            && drop.Grade >= 0
            && drop.Options.All(option => option.Id == 0 || TryAdd(item, option.Id, option.Rating))
            && Take(places, drop.Grade)
        )
        {
            item.a_eGrade = drop.Grade;
            item.CreateItemSkill();
            item.UpdateSTATs();
            return item;
        }

        return null;

        static bool TryAdd(KQ_GearItem item, int id, float rating) =>
            KQ_GlobalChartMGR.a_inst.GetOption(id) is { } row
            && row.CheckItemKind(item.a_vItemData!.a_eKind)
            && (row.a_iClassCode & item.a_vItemData.a_iClassCode) != 0
            && KQ_FormulaData.Params(KQ_StatType.OptionPerforRate) is [var least, var most, ..]
            && rating >= least - RatingSlack
            && rating <= most + RatingSlack
            && item.a_dicItemOptions.TryAdd(
                row.a_eStatType,
                KQ_ItemOptionBase.CopyOption<KQ_ItemOptionBase>(row, item.a_vItemData, rating)
            );
    }
}
