namespace Orvane.Service;

/// <summary>
/// Ranks the heroes of a world by experience, and their equipped items by core level. Of two equals, the hero who was
/// created first is better.
/// </summary>
internal static class Rankings
{
    [Migration("rankings", After = "item")]
    internal const string Indexes = """
        CREATE INDEX character_by_exp ON character (exp DESC, serial, class, account);
        CREATE INDEX item_worn ON item (item_id, character, worn0, worn1, worn2, grade, level, reinforcement) WHERE worn0 OR worn1 OR worn2
        """;

    /// <summary>Value of "btType" that asks for the heroes of all classes.</summary>
    private const int AllClasses = 0;

    /// <summary>
    /// Returns a page of the heroes with the most experience, of one class or of all, and the rank of the player's own
    /// hero. Players who have no hero of the class get the rank 0.
    /// </summary>
    [Answers(KQ_API.kq_ranking_character)]
    public static Reply LoadHeroes(WebCall call)
    {
        int world = Account.GetCaller(call).World;
        int classId = call.Byte("btType");
        var ownHero = Hero.FindById(call.Service, call.Long("lCharNo"));

        // PERF: CROSS JOIN makes SQLite read the heroes first, by the index that sorts them by experience.
        var page = call.Db.QueryRows(
            $"""
            SELECT account.nickname AS strNickName, character.class AS btClassID, character.exp AS lEXP,
                character.serial AS lCharNo, account.world AS btGameDB
            FROM character CROSS JOIN account ON account.serial = character.account
            WHERE account.world = {world} AND account.nickname IS NOT NULL
                AND ({classId} = {AllClasses} OR character.class = {classId})
            ORDER BY exp DESC, character.serial LIMIT {RankPage.Length} OFFSET {RankPage.Offset(call)}
            """
        );
        var ownRow = new ReplyRow
        {
            ["iRank"] = ownHero == null ? 0 : RankOf(ownHero, world, classId),
            ["btClassID"] = ownHero?.ClassId ?? 0,
            ["lEXP"] = ownHero?.Experience ?? 0,
        };
        return CreateReply(call, ownRow, page);
    }

    /// <summary>
    /// Returns a page of the best equipped items for one part of the body, and the rank of the player's own item, or 0
    /// if it is not equipped.
    /// </summary>
    [Answers(KQ_API.kq_ranking_equipment)]
    public static Reply LoadGear(WebCall call)
    {
        var ranking = RankEquippedItems(call, (KQ_EquipPart)call.Byte("btType"));
        long ownItem = call.Long("lItemNo");
        int firstIndex = (int)Math.Min(RankPage.Offset(call), ranking.Count);
        var page = ranking
            .Skip(firstIndex)
            .Take(RankPage.Length)
            .Select(item => LoadItemRow(call.Db, item.Guid))
            .ToList();
        int ownRank = ranking.FindIndex(item => item.Guid == ownItem) + 1;
        return CreateReply(call, new ReplyRow { ["iRank"] = ownRank }, page);
    }

    /// <summary>
    /// Returns the rank of a hero from 1, or 0 if the hero is of another world or class. Of two heroes with the same
    /// experience, the older one ranks higher.
    /// </summary>
    private static long RankOf(Hero hero, int world, int classId)
    {
        var db = hero.Service.Db;
        bool isOfClass = classId == AllClasses || classId == hero.ClassId;
        if (!isOfClass || Account.FindById(db, hero.Account)?.World != world)
            return 0;

        // The hero counts too, so the best rank is 1.
        // PERF: The result would be the same without "exp >= ...", but it lets SQLite find the better heroes by an
        // index. CROSS JOIN makes it begin with them.
        return db.QueryScalar<long>(
            $"""
            SELECT count(*) FROM character CROSS JOIN account ON account.serial = account
            WHERE exp >= {hero.Experience}
                AND (exp > {hero.Experience} OR character.serial <= {hero.Serial})
                AND world = {world} AND nickname IS NOT NULL
                AND ({classId} = {AllClasses} OR class = {classId})
            """
        );
    }

    /// <summary>Returns the row that shows an item and its owner in the ranking.</summary>
    private static ReplyRow LoadItemRow(Database db, long guid) =>
        db.QueryRows(
            $"""
            SELECT nickname AS strNickName, class AS btClassID, character.exp AS lEXP, world AS btGameDB, item_id AS iItemID,
                grade AS btGrade, level AS btLevel, guid AS lItemNo, reinforcement AS btTranscend
            FROM item JOIN character ON character.serial = character JOIN account ON account.serial = account
            WHERE guid = {guid}
            """
        )[0];

    /// <summary>
    /// Returns all items that heroes of the caller's world wear on a part of the body, the highest core level first.
    /// Core levels are worked out here and not stored, because they depend on the game's tables.
    /// </summary>
    private static List<RankedItem> RankEquippedItems(WebCall call, KQ_EquipPart part)
    {
        var items = LoadEquippedItems(call, baseCoreLevels: GetBaseCoreLevels(part));
        items.Sort(CompareRank);
        return items;
    }

    /// <summary>Returns the equipped items of the caller's world with their core levels, in any order.</summary>
    /// <param name="baseCoreLevels">The core level of each item in the tables, by the id of the item.</param>
    private static List<RankedItem> LoadEquippedItems(WebCall call, Dictionary<int, int> baseCoreLevels)
    {
        string itemIds = $"[{string.Join(',', baseCoreLevels.Keys)}]";

        // Each hero has selected one of three gear sets. CASE finds the items that are equipped in this one: "worn0"
        // for the first set, and so on.
        // PERF: CROSS JOIN makes SQLite begin with the items. It finds them by the index "item_worn", for which it
        // needs the condition "worn0 OR worn1 OR worn2".
        return call.Db.Query(
            $"""
            SELECT item.item_id, item.grade, item.level, item.reinforcement, item.character, item.guid
            FROM item INDEXED BY item_worn
                CROSS JOIN character ON character.serial = item.character
                CROSS JOIN account ON account.serial = character.account
            WHERE item.item_id IN (SELECT value FROM json_each({itemIds}))
                AND (item.worn0 OR item.worn1 OR item.worn2)
                AND CASE character.gear_set WHEN 0 THEN item.worn0 WHEN 1 THEN item.worn1 ELSE item.worn2 END
                AND account.world = {Account.GetCaller(call).World} AND account.nickname IS NOT NULL
            """,
            ReadItem
        );

        // PERF: Columns are read by their position, which is faster for the many items of a world.
        RankedItem ReadItem(DatabaseRow row)
        {
            int itemId = row.At<int>(0);
            var grade = (KQ_ItemGradeType)row.At<int>(1);
            int level = row.At<int>(2);
            int reinforcement = row.At<int>(3);
            int coreLevel = KQ_ItemBase.CalculateCoreLevel(grade, level, baseCoreLevels[itemId], reinforcement);
            return new RankedItem(coreLevel, Hero: row.At<long>(4), Guid: row.At<long>(5));
        }
    }

    /// <summary>Returns the core level in the item table of each item for a part of the body, by item id.</summary>
    private static Dictionary<int, int> GetBaseCoreLevels(KQ_EquipPart part) =>
        KQ_GlobalChartMGR
            .a_inst.GetDic<KQ_ChartDB>(KQ_ChartType.Item)!
            .GetDIC()
            .Values.OfType<KQ_ItemData>()
            .Where(row => row.a_eEquipPartID == part)
            .ToDictionary(row => row.a_iID, row => row.a_iCoreLevel);

    private static int CompareRank(RankedItem first, RankedItem second)
    {
        if (first.CoreLevel != second.CoreLevel)
            return second.CoreLevel.CompareTo(first.CoreLevel);
        if (first.Hero != second.Hero)
            return first.Hero.CompareTo(second.Hero);
        return first.Guid.CompareTo(second.Guid);
    }

    private static Reply CreateReply(WebCall call, ReplyRow ownRow, List<ReplyRow> page)
    {
        long firstIndex = RankPage.Offset(call);
        foreach (var (index, row) in page.Index())
            row["iRank"] = firstIndex + index + 1;
        return new Reply(ownRow)
            .AddTable(page)
            .AddTable(new ReplyRow { ["iSecond"] = RankPage.SecondsToNextHour(call.Now) });
    }

    private readonly record struct RankedItem(int CoreLevel, long Hero, long Guid);
}
