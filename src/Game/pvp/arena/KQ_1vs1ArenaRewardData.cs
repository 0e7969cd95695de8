/*
 * Keeps the weekly arena rewards in one shared index, with a list of rows for each league.
 * EntryDATA adds a row to its league's list, and Sort puts each list in order of grade. Sort has
 * to run after the last row is added, because ArenaMenu picks a reward by its position: grade 3 is
 * element 2 of the array from GetDATA.
 */
namespace Orvane.Game;

/// <summary>Weekly arena reward of a grade in a league.</summary>
[ChartRow(KQ_ChartType.ArenaReward)]
public partial class KQ_1vs1ArenaRewardData : KQ_ChartData
{
    /// <summary>The rewards of each league, sorted by grade.</summary>
    public static OrderedDictionary<KQ_ArenaLeagueType, List<KQ_1vs1ArenaRewardData>> a_dicArenaWeeklyRewarDATA =>
        RowIndex<KQ_ArenaLeagueType, KQ_1vs1ArenaRewardData>.Lists;

    [Column("btLeague", DefaultValue = 0)]
    public KQ_ArenaLeagueType a_eLeagueType { get; private set; } = KQ_ArenaLeagueType.None;
    public byte a_btGrade { get; private set; }
    public byte a_btType { get; private set; }
    public int a_iValue { get; private set; }
    public int a_iRewardGold { get; private set; }
    public int a_iRewardOdin { get; private set; }

    [Column(DefaultValue = 0)]
    public KQ_ArenaRewardType a_eRewardType { get; private set; } = KQ_ArenaRewardType.None;

    /// <summary>
    /// Every type but Odin counts as gold, so a row of type None has the resource gold with an
    /// Amount of 0.
    /// </summary>
    public KQ_ResourceType Resource =>
        a_eRewardType == KQ_ArenaRewardType.Odin ? KQ_ResourceType.odin : KQ_ResourceType.gold;

    public int Amount =>
        a_eRewardType switch
        {
            KQ_ArenaRewardType.Gold => a_iRewardGold,
            KQ_ArenaRewardType.Odin => a_iRewardOdin,
            _ => 0,
        };

    public static void EntryDATA(KQ_1vs1ArenaRewardData vRow) =>
        RowIndex<KQ_ArenaLeagueType, KQ_1vs1ArenaRewardData>.Add(vRow.a_eLeagueType, vRow);

    /// <summary>
    /// Returns a copy of a league's rewards, sorted by grade, or null if the tables do not contain the league.
    /// </summary>
    public static KQ_1vs1ArenaRewardData[]? GetDATA(KQ_ArenaLeagueType eLeague) =>
        a_dicArenaWeeklyRewarDATA.GetValueOrDefault(eLeague)?.ToArray();

    public static void Sort()
    {
        // Loops over a copy, because each pass replaces a list in the dictionary itself. Rows of
        // equal grade keep their order.
        foreach (var (eLeague, vRows) in a_dicArenaWeeklyRewarDATA.ToList())
            a_dicArenaWeeklyRewarDATA[eLeague] = [.. vRows.Order(new RewardSort())];
    }

    public sealed class RewardSort : Comparer<KQ_1vs1ArenaRewardData>
    {
        /// <summary>
        /// Bytes are subtracted as int, so nothing overflows: grades 2 and 10 give -8, which puts 2
        /// first.
        /// </summary>
        public override int Compare(KQ_1vs1ArenaRewardData? x, KQ_1vs1ArenaRewardData? y) =>
            x!.a_btGrade - y!.a_btGrade;
    }
}
