using Orvane.Game;
using static Orvane.Game.KQ_ChartType;

namespace Orvane.Content;

/// <summary>
/// The game finds guild rows by their place as often as by their id, so their order is part of their meaning.
/// </summary>
internal sealed class GuildRule : TableRule
{
    private const int Grades = 10;
    private const int BonusBands = 3;
    private const int Territories = 6;

    private static readonly KQ_GuildTerritoryBasicType[] Divisors =
    [
        KQ_GuildTerritoryBasicType.OneWaveClearPoint,
        KQ_GuildTerritoryBasicType.MysteryKeyExchangePointValue,
        KQ_GuildTerritoryBasicType.GuildCoreAlivePointTime,
    ];

    protected override void Check()
    {
        RequireColumn(GuildBasic, "iID", Enumerable.Range(1, (int)KQ_GuildBasicType.Count - 1));
        RequireColumn(GuildExpMethod, "iID", Enumerable.Range(1, (int)KQ_GuildMethodType.Count - 1));
        RequireColumn(GuildGrade, "iID", Enumerable.Range(1, Grades));
        RequireColumn(GuildSkill, "iID", Enumerable.Range(1, (int)KQ_GuildSkillKind.Count - 1));
        RequireColumn(GuildSkill, "btSkillType", [0, 1, 1, 1]);
        RequireColumn(GuildRecruitType, "btType", Enumerable.Range(0, (int)KQ_GuildRecruitType.count));
        RequireColumn(
            GuildPosition,
            "btPositionCode",
            Enum.GetValues<KQ_GuildMemberPositionType>().Select(position => (int)position)
        );
        RequireColumn(GuildTerritoryBasic, "iID", Enumerable.Range(1, (int)KQ_GuildTerritoryBasicType.Count - 1));
        RequireColumn(GuildTerritoryMap, "iID", Enumerable.Range(1, Territories));
        RequireRising(GuildTerritoryMap, "iTerritoryStageID");
        foreach (
            var row in Tables[GuildTerritoryBasic].Where(row => Divisors.Contains((KQ_GuildTerritoryBasicType)row.Id))
        )
        {
            Require(row.Number("fData") >= 1, row, "The game divides by this value, so it must be 1 or more");
        }
        RequireRising(GuildGrade, "iHonor");
        RequireRising(GuildRecruitLevel, "iLevel");
        RequireRising(GuildTier, "iNeedHonor");
        RequireRising(GuildBonusReinforce, "iLimitLine");
        Require(
            Tables[GuildBonusReinforce].Count == BonusBands,
            GuildBonusReinforce,
            $"There must be {BonusBands} bands"
        );
        foreach (var type in (KQ_ChartType[])[GuildSymbolColor, GuildSymbolMark, GuildSymbolFrame, GuildRecruitLevel])
        {
            Require(
                Tables[type].Count is > 0 and <= byte.MaxValue,
                type,
                "A guild stores its choice of these rows in one byte"
            );
        }
        foreach (var row in Tables[GuildSymbolColor])
            Require(row.Int("btA") == byte.MaxValue, row, "A symbol's colour must be opaque");
        foreach (var row in Tables[GuildSkill])
        {
            Require(
                row.Number("fPerLevel") % 1 == 0,
                row,
                "The skill panel drops the fraction that the smithy would count"
            );
        }
        foreach (var row in Tables[GuildBasic].Where(row => row.Id == (int)KQ_GuildBasicType.AfterSecedeCoolTime))
            Require(row.Int("iData") == TimeSpan.SecondsPerDay, row, "The game takes the wait to be one day");
    }

    private void RequireColumn(KQ_ChartType type, string column, IEnumerable<int> values) =>
        Require(
            Tables[type].Select(row => row.Int(column)).SequenceEqual(values),
            type,
            $"{column} must be {string.Join(", ", values)}, in this order"
        );

    private void RequireRising(KQ_ChartType type, string column)
    {
        foreach (var (above, row) in Tables[type].Zip(Tables[type].Skip(1)))
            Require(row.Int(column) > above.Int(column), row, $"{column} must rise from row to row");
    }
}
