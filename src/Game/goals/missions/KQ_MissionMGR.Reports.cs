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
        foreach (var eType in dicReport.Keys)
            Count(dicReport, eType);
    }

    /// <summary>Counts an item that the player has just got, and in which kind of stage if it was in one.</summary>
    public void AddMissionValue(KQ_ItemBase? vItem, KQ_StageType? eStageType = null)
    {
        if (vItem?.a_vItemData is not { } vRow)
            return;

        ReadOnlySpan<KQ_MissionConditionType> byTab = [earn_weapon, earn_subweapon, earn_armor, earn_accessory];
        ReportGrade(earn_gear, vItem, eStageType);
        if (vRow.a_eTabType < KQ_ItemTabType.costume)
            ReportGrade(byTab[(int)vRow.a_eTabType], vItem, eStageType);
        if (IsOfAppliedSet(vRow))
            AncientItem(vItem);
    }

    public void AddMissionValue(List<KQ_ItemBase> vItems, KQ_StageType eStageType) =>
        vItems.ForEach(vItem => AddMissionValue(vItem, eStageType));

    public void AddLevelReached(KQ_CharacterDB vCharacter) =>
        AddMissionValue(new Report { [char_levelup] = vCharacter.a_iLevel, [condition_class] = vCharacter.a_iID });

    /// <summary>Those of the stage's chapter and of all before it.</summary>
    public void AddStars(KQ_CharacterDB vCharacter, KQ_StageData vStage) =>
        AddMissionValue(new Report { [earn_star] = vCharacter.GetChapterTotalStarCnt(vStage.a_iChapter) });

    /// <summary>No mission asks for the level of an off-hand piece.</summary>
    public static KQ_MissionConditionType LevelConditionOf(KQ_ItemBase vItem) =>
        vItem.a_vItemData?.a_eTabType switch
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
        if (vItem.a_vItemData is { } vRow && IsOfAppliedSet(vRow))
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

    private static bool IsOfAppliedSet(KQ_ItemData vRow) =>
        Account.GetCharDB(Account.a_btSlotIndex)?.a_vAncientForce?.a_iSetGroupID == vRow.a_iSetGroup;

    private static bool Meets(Report dicReport, KQ_MissionBase vMission)
    {
        foreach (var vCondition in vMission.a_vCondition)
        {
            if (!Meets(dicReport, vMission, vCondition))
                return false;
        }

        return true;
    }

    private static bool Meets(Report dicReport, KQ_MissionBase vMission, KQ_MissionConditionBase vCondition)
    {
        var (eType, iGoal) = (vCondition.a_vConditionData.a_eConditionType, vCondition.a_vConditionData.a_iGoalCount);
        if (
            !dicReport.TryGetValue(eType, out int iValue) || (eType == gear_levelup && vMission.a_vCondition.Length < 2)
        )
        {
            return false;
        }
        if (
            eType == adv_complete
            && vMission.a_vMissionData.a_eMissionType == KQ_MissionType.advloop
            && vMission.a_lGUID != KQ_ResMGR.a_inst.a_iCurrentStageID * 10L + Account.a_btSlotIndex
        )
        {
            return false;
        }

        return vCondition == vMission.a_vProgressCondition
            || iValue == iGoal
            || eType switch
            {
                armor_lv or weapon_lv or accessory_lv => iValue >= iGoal,

                // A goal of two digits is a range: 35 means the grades 3 to 5.
                condition_itemgrade => iGoal >= 10 && iValue >= iGoal / 10 && iValue <= iGoal % 10,
                _ => false,
            };
    }

    private void Count(Report dicReport, KQ_MissionConditionType eType)
    {
        foreach (var vMission in Counting(eType))
        {
            if (WaitsForItsOwnKind(vMission) || !Meets(dicReport, vMission))
                continue;

            // A running total may be reported twice before a commit.
            var vProgress = vMission.a_vProgressCondition!;
            vProgress.a_iVirtualValue = eType is earn_star or char_levelup
                ? Math.Max(vProgress.a_iVirtualValue, dicReport[eType] - vProgress.a_iProgressValue)
                : Sum(vProgress.a_iVirtualValue, dicReport[eType]);
        }
    }

    private bool WaitsForItsOwnKind(KQ_MissionBase vMission) =>
        IsOpen(KQ_MissionType.loop, vMission.a_vMissionData.a_iLinkMission)
        || (
            vMission.a_vMissionData is not { a_eMissionType: KQ_MissionType.challenge, a_bRewardRate: true }
            && !vMission.a_bLinkRewarded
        );

    private void ReportGrade(KQ_MissionConditionType eEarned, KQ_ItemBase vItem, KQ_StageType? eStage = null)
    {
        var dicReport = new Report { [eEarned] = 1, [condition_itemgrade] = (int)vItem.a_eGrade };
        if (eStage != null)
            dicReport[stage_type] = (int)eStage;
        AddMissionValue(dicReport);
    }

    // The filter is no count: the number of the accessories' tab must not pass for so many accessories found.
    private void ReportAncient(KQ_MissionConditionType eFilter, int iValue) =>
        Count(
            new Report
            {
                [liberate_ancient_item_acquisition] = 1,
                [eFilter] = iValue,
                [condition_class] = CurrentClassID,
            },
            liberate_ancient_item_acquisition
        );
}
