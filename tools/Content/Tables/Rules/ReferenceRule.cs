using static Orvane.Game.KQ_ChartType;

namespace Orvane.Content;

/// <summary>
/// A cell that holds the id of another row must find it; the game would leave the link empty without a word.
/// </summary>
internal sealed class ReferenceRule : TableRule
{
    // A column stands for its numbered repetitions too. An id of 0 or less links nothing.
    private static readonly (Game.KQ_ChartType From, string Column, Game.KQ_ChartType To)[] References =
    [
        (Class, "iPart", Item),
        (Class, "iGroup", ItemGroup),
        (Class, "iSkill", CharSkill),
        (Level, "iCoreLevel", CoreLevel),
        (Item, "iCoreLevel", CoreLevel),
        (Item, "iSkillID", CharSkill),
        (Item, "iSetGroup", ItemGroup),
        (ItemExt, "iGroupID", ItemGroup),
        (ItemExt, "iItemID", Item),
        (CostumeItem, "iSetGroup", ItemGroup),
        (CharSkill, "iNextID", CharSkill),
        (CharSkill, "iCoreLevel", CoreLevel),
        (CharSkillLevel, "iSkillID", CharSkill),
        (Ancient_skillgroup, "iID", CharSkill),
        (Stage, "iDropGroup", ItemGroup),
        (Stage, "iRequiredID", Stage),
        (Stage, "iPrevID", Stage),
        (Stage, "iNextID", Stage),
        (Stage, "iChapter", Chapter),
        (Stage, "iCoreLevel", CoreLevel),
        (BotData, "iStageID", Stage),
        (BattleFieldData, "iStageID", Stage),
        (BuffLink, "iBuffID", Buff),
        (BuffLink, "iOptionID", BuffOption),
        (Mission, "iLinkMission", Mission),
        (MissionCondition, "iMissionID", Mission),
        (Game.KQ_ChartType.Action, "iTriggerID", Trigger),
        (Unit, "iDropGroup", ItemGroup),
        (AI, "iSkill", UnitSkill),
        (AI, "iNextID", AI),
        (Spawn, "iGroupID", SpawnGroup),
        (Spawn, "iUnitID", Unit),
    ];

    protected override void Check()
    {
        foreach (var (from, column, to) in References)
        {
            var targets = Tables[to].ToLookup(row => row.Id);
            foreach (var row in Tables[from])
            {
                foreach (string cell in row.CellsOf(column).Select(cell => cell.Key).Where(cell => row.Int(cell) > 0))
                {
                    bool found = targets[row.Int(cell)]
                        .Any(target => target.Level == null || target.Level == row.Level);
                    Require(targets.Count > 0, to, "");
                    Require(
                        found || targets.Count == 0,
                        row,
                        $"{cell} names row {row[cell]} of {TableSet.NameOf(to)}, which has none"
                    );
                }
            }
        }
    }
}
