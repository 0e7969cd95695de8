namespace Orvane.Game;

/// <summary>A band of leagues that meet on one melee field.</summary>
[ChartRow(KQ_ChartType.MeleeLeague)]
public partial class KQ_MeleeLeague : KQ_ChartData
{
    [Column("btMin")]
    public KQ_ArenaLeagueType a_eMinLeague { get; private set; } = KQ_ArenaLeagueType.None;

    [Column("btMax")]
    public KQ_ArenaLeagueType a_eMaxLeague { get; private set; } = KQ_ArenaLeagueType.None;

    /// <summary>Writes a text that names the lowest and the highest league of a band.</summary>
    public static void Show(Label? vLabel, string strKEY, KQ_ArenaLeagueType eMin, KQ_ArenaLeagueType eMax) =>
        vLabel.OrNull()?.SetFormat(strKEY, NameOf(eMin), NameOf(eMax));

    private static LocalizedText NameOf(KQ_ArenaLeagueType eLeague) => new(ArenaLeagues.NameKeyOf(eLeague) ?? "");
}

/// <summary>The points that a melee grade takes in a league, and what it pays.</summary>
[ChartRow(KQ_ChartType.MeleeGrade)]
public partial class KQ_MeleeGradeData : KQ_ChartData
{
    /// <summary>The grades of each league, in table order.</summary>
    public static OrderedDictionary<KQ_ArenaLeagueType, List<KQ_MeleeGradeData>> a_dicMeleeGradeData =>
        RowIndex<KQ_ArenaLeagueType, KQ_MeleeGradeData>.Lists;

    public KQ_ArenaLeagueType a_eLeagueType { get; private set; } = KQ_ArenaLeagueType.None;

    [Column("btMeleeGrade")]
    public KQ_MeleeGradeType a_eGradeType { get; private set; } = KQ_MeleeGradeType.None;
    public int a_iCutValue { get; private set; }

    [Column("iMeleePoint")]
    public int a_iRewardMellePoint { get; private set; }

    [Column("iArenaPoint")]
    public int a_iRewardArenaPoint { get; private set; }

    [Column("iRewardType01")]
    public KQ_ResourceType a_eRewardType01 { get; private set; } = KQ_ResourceType.count;
    public int a_iRewardValue01 { get; private set; }

    public static KQ_MeleeGradeData? GetCurrentMeleeGradeData(KQ_ArenaLeagueType eLeague, int iPoints) =>
        a_dicMeleeGradeData.GetValueOrDefault(eLeague)?.Find(vGrade => vGrade.a_iCutValue <= iPoints);

    /// <summary>The next better grade; that of S is S.</summary>
    public static KQ_MeleeGradeData? GetNextMeleeGradeData(KQ_ArenaLeagueType eLeague, KQ_MeleeGradeType eGrade) =>
        a_dicMeleeGradeData
            .GetValueOrDefault(eLeague)
            ?.Find(vGrade => (int)vGrade.a_eGradeType == Math.Max(0, (int)eGrade - 1));
}
