/*
 * Checks that ids which point from one table to another lead to an existing row. Check goes
 * through References and builds a lookup of the target rows for each entry, and CheckRow then
 * tests the filled cells of each source row. To have another link checked, add an entry to
 * References.
 */
using static Orvane.Game.KQ_ChartType;

namespace Orvane.Content;

internal sealed class ReferenceRule : TableRule
{
    /// <summary>
    /// A table may refer to itself, as missions do. One column name can stand for several cells of
    /// a row, because FilledColumns returns a list.
    /// </summary>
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
            // A lookup allows several rows with the same id, which IdRule accepts if their levels
            // differ.
            var targets = Tables[to].ToLookup(row => row.Id);
            foreach (var row in Tables[from])
                CheckRow(row, column, to, targets);
        }
    }

    private void CheckRow(TableRow row, string column, Game.KQ_ChartType to, ILookup<int, TableRow> targets)
    {
        foreach (string cell in row.FilledColumns(column))
        {
            int id = row.Int(cell);
            // Zero and negative ids count as no reference.
            if (id <= 0)
                continue;

            // Reached only after a positive id was found, so an empty table that nothing refers to
            // is not demanded.
            RequireRows(to);
            if (targets.Count == 0)
                continue;
            // A target without a level can be used from everywhere, any other only from its own
            // level. A spawn therefore cannot use a unit that exists only in another level.
            bool exists = targets[id].Any(target => target.Level == null || target.Level == row.Level);
            Require(exists, row, $"{cell} names row {id} of {TableSet.NameOf(to)}, which does not exist");
        }
    }
}
