using Orvane.Game;
using static Orvane.Game.KQ_ChartType;

namespace Orvane.Content;

internal sealed class GuildRule : TableRule
{
    private const int GradeCount = 10;
    private const int BonusRowCount = 3;
    private const int TerritoryCount = 6;

    private static readonly KQ_GuildTerritoryBasicType[] Divisors =
    [
        KQ_GuildTerritoryBasicType.OneWaveClearPoint,
        KQ_GuildTerritoryBasicType.MysteryKeyExchangePointValue,
        KQ_GuildTerritoryBasicType.GuildCoreAlivePointTime,
    ];

    protected override void Check()
    {
        CheckOrder();
        CheckValues();
    }

    // The game finds many rows of the guild tables by their position, so the order of the rows is fixed.
    private void CheckOrder()
    {
        RequireColumn(GuildBasic, "iID", Enumerable.Range(1, (int)KQ_GuildBasicType.Count - 1));
        RequireColumn(GuildExpMethod, "iID", Enumerable.Range(1, (int)KQ_GuildMethodType.Count - 1));
        RequireColumn(GuildGrade, "iID", Enumerable.Range(1, GradeCount));
        RequireColumn(GuildSkill, "iID", Enumerable.Range(1, (int)KQ_GuildSkillKind.Count - 1));
        RequireColumn(GuildSkill, "btSkillType", [0, 1, 1, 1]);
        RequireColumn(GuildRecruitType, "btType", Enumerable.Range(0, (int)KQ_GuildRecruitType.count));
        var positions = Enum.GetValues<KQ_GuildMemberPositionType>().Select(position => (int)position);
        RequireColumn(GuildPosition, "btPositionCode", positions);
        RequireColumn(GuildTerritoryBasic, "iID", Enumerable.Range(1, (int)KQ_GuildTerritoryBasicType.Count - 1));
        RequireColumn(GuildTerritoryMap, "iID", Enumerable.Range(1, TerritoryCount));
        RequireRisingColumn(GuildTerritoryMap, "iTerritoryStageID");
        RequireRisingColumn(GuildGrade, "iHonor");
        RequireRisingColumn(GuildRecruitLevel, "iLevel");
        RequireRisingColumn(GuildTier, "iNeedHonor");
        RequireRisingColumn(GuildBonusReinforce, "iLimitLine");
        Require(
            Tables[GuildBonusReinforce].Count == BonusRowCount,
            GuildBonusReinforce,
            $"This table must have {BonusRowCount} rows"
        );
    }

    private void CheckValues()
    {
        foreach (var row in Tables[GuildTerritoryBasic])
        {
            bool isDivisor = Divisors.Contains((KQ_GuildTerritoryBasicType)row.Id);
            if (isDivisor && row.Number("fData") < 1)
                Report(row, "The game divides by this value, so it must be 1 or more");
        }

        foreach (var type in (KQ_ChartType[])[GuildSymbolColor, GuildSymbolMark, GuildSymbolFrame, GuildRecruitLevel])
        {
            Require(
                Tables[type].Count is > 0 and <= byte.MaxValue,
                type,
                "This table can have at most 255 rows, because a guild stores its choice in one byte"
            );
        }

        foreach (var row in Tables[GuildSymbolColor])
            Require(row.Int("btA") == byte.MaxValue, row, "A symbol's colour must be opaque");
        foreach (var row in Tables[GuildSkill])
        {
            Require(
                row.Number("fPerLevel") % 1 == 0,
                row,
                "fPerLevel must be whole: the skill panel would show less than the smithy gives"
            );
        }

        foreach (var row in Tables[GuildBasic])
        {
            bool isTimeUntilNextGuild = row.Id == (int)KQ_GuildBasicType.AfterSecedeCoolTime;
            if (isTimeUntilNextGuild && row.Int("iData") != TimeSpan.SecondsPerDay)
                Report(row, "This must be one day in seconds, because the game relies on that");
        }
    }

    private void RequireColumn(KQ_ChartType type, string column, IEnumerable<int> values) =>
        Require(
            Tables[type].Select(row => row.Int(column)).SequenceEqual(values),
            type,
            $"{column} must be {string.Join(", ", values)}, in this order"
        );

    private void RequireRisingColumn(KQ_ChartType type, string column)
    {
        var rows = Tables[type];
        for (int i = 1; i < rows.Count; i++)
        {
            bool isHigher = rows[i].Int(column) > rows[i - 1].Int(column);
            Require(isHigher, rows[i], $"{column} must be higher than in the row before");
        }
    }
}
