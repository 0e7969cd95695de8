namespace Orvane.Game;

/// <summary>An event that is announced in the chat, such as a new level or a rare item.</summary>
[ChartRow(KQ_ChartType.Showoff)]
public partial class KQ_ShowoffData : KQ_ChartData
{
    /// <summary>
    /// Announcements contain the level of an item as one number: its grade times this, plus the level within the grade.
    /// </summary>
    private const int PerGrade = 1000;

    /// <summary>All rows in the order of the table, by type and kind.</summary>
    public static OrderedDictionary<(SHOW_TYPE, SHOW_KIND), List<KQ_ShowoffData>> m_vShowoffData =>
        RowIndex<(SHOW_TYPE, SHOW_KIND), KQ_ShowoffData>.Lists;

    public SHOW_TYPE a_eType { get; private set; }
    public SHOW_KIND a_eKind { get; private set; }
    public int a_iValue { get; private set; }
    public GROUP_TYPE a_eGroup { get; private set; }

    [Column("strTextKEY")]
    public string a_strTextKey { get; private set; } = "";
    public byte a_btNotifyToGuild { get; private set; }

    /// <summary>Finds the row for an event, or null if the chat doesn't announce it.</summary>
    public static KQ_ShowoffData? Find(SHOW_TYPE eType, SHOW_KIND eKind, int iValue)
    {
        var vRows = m_vShowoffData.GetValueOrDefault((eType, eKind)) ?? [];
        if (eType != SHOW_TYPE.Item)
            return vRows.Find(vRow => vRow.a_iValue == iValue);

        if (eKind == SHOW_KIND.Level)
            return FindReachedLevel(vRows, iValue);

        // A row about items also applies to higher values. In the table, the highest one comes first.
        return vRows.Find(vRow => vRow.a_iValue <= iValue);
    }

    /// <summary>Returns the highest row whose grade and level the item has both reached.</summary>
    private static KQ_ShowoffData? FindReachedLevel(List<KQ_ShowoffData> vRows, int iItemLevel)
    {
        return vRows.Where(IsReached).MaxBy(vRow => vRow.a_iValue);

        bool IsReached(KQ_ShowoffData vRow) =>
            GradeOf(vRow.a_iValue) <= GradeOf(iItemLevel) && LevelOf(vRow.a_iValue) <= LevelOf(iItemLevel);
    }

    private static int GradeOf(int iItemLevel) => iItemLevel / PerGrade;

    /// <summary>Returns the level within the grade of an item.</summary>
    public static int LevelOf(int iItemLevel) => iItemLevel % PerGrade;

    /// <summary>Returns how many values the text of a row gets.</summary>
    public static int ArgumentsOf(SHOW_TYPE eType, SHOW_KIND eKind, GROUP_TYPE eGroup) =>
        (eType, eKind) switch
        {
            (SHOW_TYPE.Char, SHOW_KIND.MMO) => eGroup == GROUP_TYPE.GAME_ROOM ? 2 : 3,
            (SHOW_TYPE.Char, SHOW_KIND.Level) => 2,
            (SHOW_TYPE.Item, SHOW_KIND.Level) or (SHOW_TYPE.Resource, SHOW_KIND.MMO) => 4,
            (SHOW_TYPE.Item or SHOW_TYPE.Resource, _) => 3,
            (SHOW_TYPE.Guild, SHOW_KIND.Guild_Help or SHOW_KIND.Guild_Position or SHOW_KIND.Guild_SkillUp) => 2,
            (SHOW_TYPE.Guild, not SHOW_KIND.Guild_SkillReset) or (SHOW_TYPE.Friend, _) => 1,
            _ => 0,
        };

    public static void ClearShowOffData() => m_vShowoffData.Clear();

    public static void Add(KQ_ShowoffData vRow) =>
        RowIndex<(SHOW_TYPE, SHOW_KIND), KQ_ShowoffData>.Add((vRow.a_eType, vRow.a_eKind), vRow);
}
