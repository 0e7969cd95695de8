namespace Orvane.Game;

/// <summary>A group of leagues that fight together in free fights.</summary>
[ChartRow(KQ_ChartType.MeleeLeague)]
public partial class KQ_MeleeLeague : KQ_ChartData
{
    [Column("btMin")]
    public KQ_ArenaLeagueType a_eMinLeague { get; private set; } = KQ_ArenaLeagueType.None;

    [Column("btMax")]
    public KQ_ArenaLeagueType a_eMaxLeague { get; private set; } = KQ_ArenaLeagueType.None;

    /// <summary>Shows a text that contains the lowest and the highest league of a group.</summary>
    public static void Show(Label? vLabel, string strKEY, KQ_ArenaLeagueType eMin, KQ_ArenaLeagueType eMax) =>
        vLabel.OrNull()?.SetFormat(strKEY, NameOf(eMin), NameOf(eMax));

    private static LocalizedText NameOf(KQ_ArenaLeagueType eLeague) => new(ArenaLeagues.NameKeyOf(eLeague) ?? "");
}

/// <summary>A grade in a free fight: the points that it requires in a group of leagues, and its rewards.</summary>
[ChartRow(KQ_ChartType.MeleeGrade)]
public partial class KQ_MeleeGradeData : KQ_ChartData
{
    /// <summary>The grades of each group of leagues, by its highest league. The best grade is first.</summary>
    public static OrderedDictionary<KQ_ArenaLeagueType, List<KQ_MeleeGradeData>> a_dicMeleeGradeData =>
        RowIndex<KQ_ArenaLeagueType, KQ_MeleeGradeData>.Lists;

    public KQ_ArenaLeagueType a_eLeagueType { get; private set; } = KQ_ArenaLeagueType.None;

    [Column("btMeleeGrade")]
    public KQ_MeleeGradeType a_eGradeType { get; private set; } = KQ_MeleeGradeType.None;

    /// <summary>Points from which a player has this grade.</summary>
    public int a_iCutValue { get; private set; }

    [Column("iMeleePoint")]
    public int a_iRewardMellePoint { get; private set; }

    [Column("iArenaPoint")]
    public int a_iRewardArenaPoint { get; private set; }

    [Column("iRewardType01")]
    public KQ_ResourceType a_eRewardType01 { get; private set; } = KQ_ResourceType.count;
    public int a_iRewardValue01 { get; private set; }

    /// <summary>Returns the grade for a number of points.</summary>
    public static KQ_MeleeGradeData? GetCurrentMeleeGradeData(KQ_ArenaLeagueType eLeague, int iPoints) =>
        a_dicMeleeGradeData.GetValueOrDefault(eLeague)?.Find(vGrade => vGrade.a_iCutValue <= iPoints);

    /// <summary>Returns the next better grade. For the best grade S, returns S itself.</summary>
    public static KQ_MeleeGradeData? GetNextMeleeGradeData(KQ_ArenaLeagueType eLeague, KQ_MeleeGradeType eGrade)
    {
        var eNextGrade = (KQ_MeleeGradeType)Math.Max(0, (int)eGrade - 1);
        return a_dicMeleeGradeData.GetValueOrDefault(eLeague)?.Find(vGrade => vGrade.a_eGradeType == eNextGrade);
    }
}
