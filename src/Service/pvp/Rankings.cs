namespace Orvane.Service;

/// <summary>
/// A world's heroes by experience and their worn gear by core level, as they are now. Ties go to the older hero.
/// </summary>
internal static class Rankings
{
    [Migration("rankings", After = "item")]
    internal const string Indexes = """
        CREATE INDEX character_by_exp ON character (exp DESC, serial, class, account);
        CREATE INDEX item_worn ON item (item_id, character, worn0, worn1, worn2, grade, level, reinforcement) WHERE worn0 OR worn1 OR worn2
        """;

    /// <summary>
    /// The hero whose own rank is asked for may not exist: the player need not have one of each class.
    /// </summary>
    [Answers(KQ_API.kq_ranking_character)]
    public static Reply LoadCharacters(WebCall call)
    {
        var (world, type, first) = (Account.GetCaller(call).World, call.Byte("btType"), RankPage.Offset(call));
        var own = Hero.FindById(call.Service, call.Long("lCharNo"));
        var page = call.Db.QueryRows(
            $"""
            SELECT nickname AS strNickName, class AS btClassID, exp AS lEXP, character.serial AS lCharNo, world AS btGameDB
            FROM character CROSS JOIN account ON account.serial = account
            WHERE world = {world} AND nickname IS NOT NULL AND {type} IN (0, class)
            ORDER BY exp DESC, character.serial LIMIT {RankPage.Length} OFFSET {first}
            """
        );
        bool ranked =
            own != null && (type == 0 || type == own.ClassId) && Account.FindById(call.Db, own.Account)?.World == world;
        long rank = !ranked
            ? 0
            : call.Db.QueryScalar<long>(
                $"""
                SELECT count(*) FROM character CROSS JOIN account ON account.serial = account
                WHERE exp >= {own!.Experience} AND (exp > {own.Experience} OR character.serial <= {own.Serial})
                    AND world = {world} AND nickname IS NOT NULL AND {type} IN (0, class)
                """
            );
        return Page(
            call,
            new ReplyRow
            {
                ["iRank"] = rank,
                ["btClassID"] = own?.ClassId ?? 0,
                ["lEXP"] = own?.Experience ?? 0,
            },
            page
        );
    }

    [Answers(KQ_API.kq_ranking_equipment)]
    public static Reply LoadGear(WebCall call)
    {
        var ranked = WornItems(call, (KQ_EquipPart)call.Byte("btType"));
        long own = call.Long("lItemNo");
        var shown = ranked.Skip(int.CreateSaturating(RankPage.Offset(call))).Take(RankPage.Length);
        var page = shown.SelectMany(worn =>
            call.Db.QueryRows(
                $"""
                SELECT nickname AS strNickName, class AS btClassID, character.exp AS lEXP, world AS btGameDB, item_id AS iItemID,
                    grade AS btGrade, level AS btLevel, guid AS lItemNo, reinforcement AS btTranscend
                FROM item JOIN character ON character.serial = character JOIN account ON account.serial = account WHERE guid = {worn.Guid}
                """
            )
        );
        return Page(call, new ReplyRow { ["iRank"] = ranked.FindIndex(worn => worn.Guid == own) + 1 }, [.. page]);
    }

    /// <summary>
    /// The best first. Core levels follow from the game's tables, so they are reckoned here and not stored.
    /// </summary>
    private static List<(int LessCore, long Hero, long Guid)> WornItems(WebCall call, KQ_EquipPart part)
    {
        var kinds = KQ_GlobalChartMGR
            .a_inst.GetDic<KQ_ChartDB>(KQ_ChartType.Item)!
            .GetDIC()
            .Values.OfType<KQ_ItemData>()
            .Where(row => row.a_eEquipPartID == part)
            .ToDictionary(row => row.a_iID, row => row.a_iCoreLevel);
        var formula = new KQ_GearItem();
        var items = call.Db.Query(
            $"""
            SELECT item_id, grade, level, reinforcement, character, guid
            FROM item INDEXED BY item_worn CROSS JOIN character ON character.serial = character
                CROSS JOIN account ON account.serial = account
            WHERE item_id IN (SELECT value FROM json_each({$"[{string.Join(',', kinds.Keys)}]"})) AND (worn0 OR worn1 OR worn2)
                AND CASE gear_set WHEN 0 THEN worn0 WHEN 1 THEN worn1 ELSE worn2 END
                AND world = {Account.GetCaller(call).World} AND nickname IS NOT NULL
            """,
            row =>
                (
                    -formula.GetCoreLevel(
                        (KQ_ItemGradeType)row.At<int>(1),
                        row.At<int>(2),
                        kinds[row.At<int>(0)],
                        row.At<int>(3)
                    ),
                    row.At<long>(4),
                    row.At<long>(5)
                )
        );
        items.Sort();
        return items;
    }

    private static Reply Page(WebCall call, ReplyRow own, List<ReplyRow> rows)
    {
        foreach (var (place, row) in rows.Index())
            row["iRank"] = RankPage.Offset(call) + place + 1;
        return new Reply(own).AddTable(rows).AddTable(new ReplyRow { ["iSecond"] = RankPage.SecondsToHour(call.Now) });
    }
}
