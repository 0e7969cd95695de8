namespace Orvane.Service;

/// <summary>
/// An item that a client reports as dropped. Options that the item does not have are reported with the id 0.
/// </summary>
internal sealed record Drop(int ItemId, KQ_ItemGradeType Grade, (int Id, float Rating)[] Options);

/// <summary>
/// Checks the items that a client reports for a run, and gives them to the hero. They must be possible in this stage,
/// and not more or better than was planned when the run started.
/// </summary>
internal sealed class RunDrops(StageRun run)
{
    // Items that wait for the result of the run are stored in "held", with a number below 0. For items that were
    // granted at once, only their number and serial are stored.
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

    /// <summary>How far a reported rating can be out of range, because the client sends it rounded.</summary>
    private const float RatingTolerance = 0.01f;

    private Database Db => run.Hero.Service.Db;

    private long Account => run.Hero.Account;

    /// <summary>All items for the hero's class that the stage or one of its monsters can drop.</summary>
    private List<KQ_ItemData> PossibleItems =>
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
    /// Stores the items that a client reports as dropped, until the result of the run grants them. They replace the
    /// items of an earlier report. Items that are not possible are ignored.
    /// </summary>
    public void KeepForResult(IEnumerable<Drop> drops)
    {
        // The column "held" has the items that wait for the result. For those that were granted at once, it is null.
        Db.Execute($"DELETE FROM stage_drop WHERE run = {Account} AND held IS NOT NULL");

        // The grades of all drops were drawn at the start of the run. TryCreateItem removes one from this list for each
        // item, so when the list is empty, no further item is possible.
        var unusedGrades = LoadUnusedGrades();
        Drop? firstIgnoredDrop = null;
        foreach (var (index, drop) in drops.Index())
        {
            var item = unusedGrades.Count == 0 ? null : TryCreateItem(drop, unusedGrades);
            if (item == null)
            {
                firstIgnoredDrop ??= drop;
                continue;
            }

            StoreForResult(index, drop.Grade, item);
        }

        // Log only the first item, because a long report would fill the log.
        if (firstIgnoredDrop != null)
            LogIgnored(firstIgnoredDrop);
    }

    private void StoreForResult(int index, KQ_ItemGradeType grade, KQ_GearItem item)
    {
        // These items count down from -1, because those that were granted at once have the numbers from 0 up.
        int number = -1 - index;
        string itemRow = Items.RowOf(item).Node.ToString();
        Db.Execute(
            $"INSERT INTO stage_drop (run, number, grade, held) VALUES ({Account}, {number}, {grade}, {itemRow})"
        );
    }

    /// <summary>Gives the hero the items that have waited for the result of the run.</summary>
    public void GrantKept(Ledger ledger)
    {
        var itemRows = Db.QueryColumn<string>(
            $"SELECT held FROM stage_drop WHERE run = {Account} AND held NOT NULL ORDER BY rowid"
        );
        foreach (string itemRow in itemRows)
        {
            var item = Items.FromRow(JsonNode.Parse(itemRow)!);
            if (item != null)
                ledger.GrantItem(run.Hero, item);
        }
    }

    /// <summary>
    /// Gives the hero a dropped item at once, and returns its serial. Returns 0 if the item is not possible or was sent
    /// by mail. If the client repeats a number, the hero gets nothing more, and the serial is the same.
    /// </summary>
    /// <param name="number">The client's number of the item in this run.</param>
    public long GrantOnce(Ledger ledger, int number, Drop drop)
    {
        // Clients count from 0. Negative numbers belong to the items that KeepForResult has stored.
        if (number < 0)
            return 0;

        long? earlierSerial = Db.QueryScalar<long?>(
            $"SELECT serial FROM stage_drop WHERE run = {Account} AND number = {number}"
        );
        if (earlierSerial != null)
            return earlierSerial.Value;

        if (run.HasPlayerLeft)
            return 0;

        // In a field, RunLimits only allows one drop a minute.
        var item = TryCreateItem(drop, LoadUnusedGrades());
        bool isWithinLimit = item != null && RunLimits.TryAddDrop(run);
        if (item == null || !isWithinLimit)
        {
            LogIgnored(drop);
            return 0;
        }

        bool isInBag = ledger.GrantItem(run.Hero, item);
        long serial = isInBag ? item.a_lGUID : 0;
        Db.Execute(
            $"INSERT INTO stage_drop (run, number, grade, serial) VALUES ({Account}, {number}, {drop.Grade}, {serial})"
        );
        return serial;
    }

    /// <summary>
    /// Returns the most gold that the player can have got for drops that the client has sold automatically. These are
    /// the planned drops that it has not reported.
    /// </summary>
    public long GetMaxSaleGold()
    {
        long gold = 0;
        foreach (var (grade, count) in LoadUnusedGrades().CountBy(grade => grade))
        {
            long highestPrice = PossibleItems.Select(row => GetSalePrice(row, grade)).DefaultIfEmpty().Max();
            gold += count * highestPrice;
        }

        return gold;
    }

    private static long GetSalePrice(KQ_ItemData row, KQ_ItemGradeType grade)
    {
        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(row)!;
        item.a_eGrade = grade;
        return item.SalePrice;
    }

    /// <summary>
    /// Removes the lowest planned grade that allows an item of the given grade, so that higher ones remain for better
    /// items. Returns false if there is none.
    /// </summary>
    private static bool TryUseGrade(List<KQ_ItemGradeType> unusedGrades, KQ_ItemGradeType grade)
    {
        int index = unusedGrades.FindIndex(plannedGrade => plannedGrade >= grade);
        if (index < 0)
            return false;

        unusedGrades.RemoveAt(index);
        return true;
    }

    /// <summary>
    /// Returns the grades of the items that the run can still drop, in ascending order. An item may also have a lower
    /// grade than its entry.
    /// </summary>
    private List<KQ_ItemGradeType> LoadUnusedGrades()
    {
        var grades = run
            .PlannedDrops.SelectMany(drop => Enumerable.Repeat(drop.Grade, RunLimits.GetMaxItemsPerDrop(run, drop.Run)))
            .Order()
            .ToList();
        var droppedGrades = Db.QueryColumn<KQ_ItemGradeType>($"SELECT grade FROM stage_drop WHERE run = {Account}");
        foreach (var grade in droppedGrades)
            TryUseGrade(grades, grade);
        return grades;
    }

    private void LogIgnored(Drop drop) =>
        Log.Warning(
            $"Item {drop.ItemId} of grade {drop.Grade} is ignored, because stage {run.Stage.a_iID} cannot have "
                + "dropped it."
        );

    /// <summary>
    /// Creates an item that the client has reported as dropped. Returns null if the stage cannot drop this item with
    /// this grade and these options (random bonuses).
    /// </summary>
    /// <param name="unusedGrades">
    /// The grades of the items that the run can still drop. They were drawn at its start. The one for this item is
    /// removed.
    /// </param>
    private KQ_GearItem? TryCreateItem(Drop drop, List<KQ_ItemGradeType> unusedGrades)
    {
        var row = PossibleItems.Find(item => item.a_iID == drop.ItemId);
        var item = KQ_ItemBase.CreateItem<KQ_GearItem>(row);
        if (item == null || drop.Grade < 0)
            return null;

        foreach (var (optionId, rating) in drop.Options)
        {
            const int noOption = 0;
            bool isPossible = optionId == noOption || TryAddOption(item, optionId, rating);
            if (!isPossible)
                return null;
        }

        if (!TryUseGrade(unusedGrades, drop.Grade))
            return null;

        item.a_eGrade = drop.Grade;
        item.CreateItemSkill();
        item.UpdateSTATs();
        return item;
    }

    /// <summary>
    /// Adds an option, which is a random bonus for one stat, to an item. Returns false if the item cannot have it,
    /// already has one for the same stat, or if the rating is out of range. The rating says how good the option is.
    /// </summary>
    private static bool TryAddOption(KQ_GearItem item, int optionId, float rating)
    {
        var itemRow = item.a_vItemData!;
        var option = KQ_GlobalChartMGR.a_inst.GetOption(optionId);
        if (option == null || !option.CheckItemKind(itemRow.a_eKind))
            return false;

        // Each hero class is one bit.
        bool isForSameClass = (option.a_iClassCode & itemRow.a_iClassCode) != 0;
        if (!isForSameClass)
            return false;

        // The table of formulas has the range of ratings.
        if (KQ_FormulaData.Params(KQ_StatType.OptionPerforRate) is not [var minRating, var maxRating, ..])
            return false;

        bool isInRange = rating >= minRating - RatingTolerance && rating <= maxRating + RatingTolerance;
        if (!isInRange)
            return false;

        var newOption = KQ_ItemOptionBase.CopyOption<KQ_ItemOptionBase>(option, itemRow, rating);
        return item.a_dicItemOptions.TryAdd(option.a_eStatType, newOption);
    }
}
