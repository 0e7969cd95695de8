using static Orvane.Game.KQ_MissionConditionType;
using Report = System.Collections.Generic.Dictionary<Orvane.Game.KQ_MissionConditionType, int>;

namespace Orvane.Game;

// Events that report several values at once, such as an item with its kind and grade.
public partial class KQ_MissionMGR
{
    private static int CurrentClassID => Account.GetCharDB(Account.a_btSlotIndex)?.a_iID ?? 0;

    /// <summary>Counts towards the missions all of whose conditions the report names and meets.</summary>
    public void AddMissionValue(Report dicReport)
    {
        foreach (var type in dicReport.Keys)
            Count(dicReport, type);
    }

    /// <summary>Counts an item that the player has just got, and in which kind of stage if it was in one.</summary>
    public void AddMissionValue(KQ_ItemBase? vItem, KQ_StageType? eStageType = null)
    {
        if (vItem?.a_vItemData is not { } row)
            return;

        ReadOnlySpan<KQ_MissionConditionType> byTab = [earn_weapon, earn_subweapon, earn_armor, earn_accessory];
        ReportGrade(earn_gear, vItem, eStageType);
        if (row.a_eTabType < KQ_ItemTabType.costume)
            ReportGrade(byTab[(int)row.a_eTabType], vItem, eStageType);
        if (IsOfAppliedSet(row))
            AncientItem(vItem);
    }

    public void AddMissionValue(List<KQ_ItemBase> vItems, KQ_StageType eStageType) =>
        vItems.ForEach(vItem => AddMissionValue(vItem, eStageType));

    public void AddLevelReached(KQ_CharacterDB vCharacter) =>
        AddMissionValue(new Report { [char_levelup] = vCharacter.a_iLevel, [condition_class] = vCharacter.a_iID });

    /// <summary>No mission asks for the level of an off-hand piece.</summary>
    public static KQ_MissionConditionType LevelConditionOf(KQ_ItemBase vItem) => vItem.a_vItemData?.a_eTabType switch
    {
        KQ_ItemTabType.weapon => weapon_lv,
        KQ_ItemTabType.armor => armor_lv,
        KQ_ItemTabType.accessory => accessory_lv,
        _ => count,
    };

    public void AddGrownItem(KQ_ItemBase vItem) => AddMissionValue(LevelConditionOf(vItem), vItem.a_iUpgrade);

    public void AddAdvancedItem(KQ_ItemBase vItem)
    {
        ReportGrade(earn_gear, vItem);
        if (vItem.a_vItemData is { } row && IsOfAppliedSet(row))
            ReportAncient(condition_itemgrade, (int)vItem.a_eGrade);
    }

    public void AncientItem(KQ_ItemBase vItem)
    {
        if (CompleteMissionCheck(KQ_MissionType.challenge, liberate_ancient_item_acquisition))
            return;

        ReportAncient(condition_itemgrade, (int)vItem.a_eGrade);
        if (vItem.a_vItemData?.a_eTabType == KQ_ItemTabType.accessory)
            ReportAncient(earn_accessory, (int)KQ_ItemTabType.accessory);
    }

    private static bool IsOfAppliedSet(KQ_ItemData row) =>
        Account.GetCharDB(Account.a_btSlotIndex)?.a_vAncientForce?.a_iSetGroupID == row.a_iSetGroup;

    private static bool Meets(Report report, KQ_MissionBase mission)
    {
        foreach (var condition in mission.a_vCondition)
        {
            if (!Meets(report, mission, condition))
                return false;
        }

        return true;
    }

    private static bool Meets(Report report, KQ_MissionBase mission, KQ_MissionConditionBase condition)
    {
        var (type, goal) = (condition.a_vConditionData.a_eConditionType, condition.a_vConditionData.a_iGoalCount);
        if (!report.TryGetValue(type, out int value) || (type == gear_levelup && mission.a_vCondition.Length < 2))
            return false;
        if (type == adv_complete && mission.a_vMissionData.a_eMissionType == KQ_MissionType.advloop
            && mission.a_lGUID != KQ_ResMGR.a_inst.a_iCurrentStageID * 10L + Account.a_btSlotIndex)
            return false;

        return condition == mission.a_vProgressCondition || value == goal || type switch
        {
            armor_lv or weapon_lv or accessory_lv => value >= goal,

            // A goal of two digits is a range: 35 means the grades 3 to 5.
            condition_itemgrade => goal >= 10 && value >= goal / 10 && value <= goal % 10,
            _ => false,
        };
    }

    private void Count(Report report, KQ_MissionConditionType type)
    {
        foreach (var mission in Counting(type))
        {
            if (WaitsForItsOwnKind(mission) || !Meets(report, mission))
                continue;

            // A running total may be reported twice before a commit.
            var progress = mission.a_vProgressCondition!;
            progress.a_iVirtualValue = type is earn_star or char_levelup
                ? Math.Max(progress.a_iVirtualValue, report[type] - progress.a_iProgressValue)
                : Sum(progress.a_iVirtualValue, report[type]);
        }
    }

    private bool WaitsForItsOwnKind(KQ_MissionBase mission) => IsOpen(KQ_MissionType.loop, mission.a_vMissionData.a_iLinkMission)
        || (mission.a_vMissionData is not { a_eMissionType: KQ_MissionType.challenge, a_bRewardRate: true } && !mission.a_bLinkRewarded);

    private void ReportGrade(KQ_MissionConditionType earned, KQ_ItemBase item, KQ_StageType? stage = null)
    {
        var report = new Report { [earned] = 1, [condition_itemgrade] = (int)item.a_eGrade };
        if (stage != null)
            report[stage_type] = (int)stage;
        AddMissionValue(report);
    }

    // The filter is no count: the number of the accessories' tab must not pass for so many accessories found.
    private void ReportAncient(KQ_MissionConditionType filter, int value) => Count(
        new Report { [liberate_ancient_item_acquisition] = 1, [filter] = value, [condition_class] = CurrentClassID },
        liberate_ancient_item_acquisition);
}
