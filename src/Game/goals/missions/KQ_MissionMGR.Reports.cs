using static Orvane.Game.KQ_MissionConditionType;
using Report = System.Collections.Generic.Dictionary<Orvane.Game.KQ_MissionConditionType, int>;

namespace Orvane.Game;

// Counts events that have several values, such as a found item with its kind and its grade. A report contains the value
// for each condition that the event can meet.
public partial class KQ_MissionMGR
{
    /// <summary>Class of the selected hero.</summary>
    private static int CurrentClassID => Account.GetCharDB(Account.a_btSlotIndex)?.a_iID ?? 0;

    /// <summary>Counts an event for all missions whose conditions it meets.</summary>
    public void AddMissionValue(Report dicReport)
    {
        foreach (var eType in dicReport.Keys)
            Count(dicReport, eType);
    }

    /// <summary>Counts an item that the player has just got.</summary>
    /// <param name="eStageType">
    /// Kind of the stage in which the player has got it, or null if it was not in a stage.
    /// </param>
    public void AddMissionValue(KQ_ItemBase? vItem, KQ_StageType? eStageType = null)
    {
        if (vItem?.a_vItemData is not { } vRow)
            return;

        ReportGrade(earn_gear, vItem, eStageType);
        if (vRow.a_eTabType < KQ_ItemTabType.costume)
        {
            ReadOnlySpan<KQ_MissionConditionType> vConditionOfTab =
            [
                earn_weapon,
                earn_subweapon,
                earn_armor,
                earn_accessory,
            ];
            ReportGrade(vConditionOfTab[(int)vRow.a_eTabType], vItem, eStageType);
        }

        if (IsOfAppliedSet(vRow))
            AncientItem(vItem);
    }

    public void AddMissionValue(List<KQ_ItemBase> vItems, KQ_StageType eStageType) =>
        vItems.ForEach(vItem => AddMissionValue(vItem, eStageType));

    /// <summary>Counts the level of a hero.</summary>
    public void AddLevelReached(KQ_CharacterDB vCharacter) =>
        AddMissionValue(new Report { [char_levelup] = vCharacter.a_iLevel, [condition_class] = vCharacter.a_iID });

    /// <summary>Counts the stars that the hero has earned in the stage's chapter and all chapters before it.</summary>
    public void AddStars(KQ_CharacterDB vCharacter, KQ_StageData vStage) =>
        AddMissionValue(new Report { [earn_star] = vCharacter.GetChapterTotalStarCnt(vStage.a_iChapter) });

    /// <summary>
    /// Returns the condition that compares the level of an item. Returns <c>count</c> for off-hand items, because no
    /// mission compares their level.
    /// </summary>
    public static KQ_MissionConditionType LevelConditionOf(KQ_ItemBase vItem) =>
        vItem.a_vItemData?.a_eTabType switch
        {
            KQ_ItemTabType.weapon => weapon_lv,
            KQ_ItemTabType.armor => armor_lv,
            KQ_ItemTabType.accessory => accessory_lv,
            _ => count,
        };

    /// <summary>Counts the new level of an item.</summary>
    public void AddGrownItem(KQ_ItemBase vItem) => AddMissionValue(LevelConditionOf(vItem), vItem.a_iUpgrade);

    /// <summary>Counts an item that the player has upgraded to a higher grade.</summary>
    public void AddAdvancedItem(KQ_ItemBase vItem)
    {
        ReportGrade(earn_gear, vItem);
        if (vItem.a_vItemData is { } vRow && IsOfAppliedSet(vRow))
            ReportAncient(condition_itemgrade, (int)vItem.a_eGrade);
    }

    /// <summary>Counts an item of the hero's ancient set.</summary>
    public void AncientItem(KQ_ItemBase vItem)
    {
        var bAllComplete = CompleteMissionCheck(KQ_MissionType.challenge, liberate_ancient_item_acquisition);
        if (bAllComplete)
            return;

        ReportAncient(condition_itemgrade, (int)vItem.a_eGrade);
        if (vItem.a_vItemData?.a_eTabType == KQ_ItemTabType.accessory)
            ReportAncient(earn_accessory, (int)KQ_ItemTabType.accessory);
    }

    /// <summary>Returns whether an item belongs to the ancient set that the selected hero uses.</summary>
    private static bool IsOfAppliedSet(KQ_ItemData vRow) =>
        Account.GetCharDB(Account.a_btSlotIndex)?.a_vAncientForce?.a_iSetGroupID == vRow.a_iSetGroup;

    /// <summary>Returns whether an event meets all conditions of a mission.</summary>
    private static bool Meets(Report dicReport, KQ_MissionBase vMission)
    {
        foreach (var vCondition in vMission.a_vCondition)
        {
            if (!Meets(dicReport, vMission, vCondition))
                return false;
        }

        return true;
    }

    /// <summary>Returns whether an event meets one condition of a mission.</summary>
    private static bool Meets(Report dicReport, KQ_MissionBase vMission, KQ_MissionConditionBase vCondition)
    {
        var eType = vCondition.a_vConditionData.a_eConditionType;
        var iGoal = vCondition.a_vConditionData.a_iGoalCount;
        if (!dicReport.TryGetValue(eType, out int iValue))
            return false;

        // The mission may only count other events of this type, such as the clears of another stage.
        if (Ignores(vMission, eType))
            return false;

        // The condition that counts the progress accepts every value.
        if (vCondition == vMission.a_vProgressCondition)
            return true;

        return eType switch
        {
            armor_lv or weapon_lv or accessory_lv => iValue >= iGoal,
            // The goal is a grade, or a range of grades such as 35 for those from 3 to 5.
            condition_itemgrade => iValue == iGoal || IsInGradeRange(iValue, iGoal),
            // All other conditions ask for one value, such as a kind of stage.
            _ => iValue == iGoal,
        };
    }

    /// <summary>Returns whether a mission does not count an event, although it has a condition of that type.</summary>
    private static bool Ignores(KQ_MissionBase vMission, KQ_MissionConditionType eType) =>
        eType switch
        {
            gear_levelup => CountsMaterials(vMission),
            adv_complete => IsExplorationElsewhere(vMission),
            _ => false,
        };

    /// <summary>
    /// Returns whether a mission counts the materials for level-ups of items, which are reported elsewhere. A mission
    /// that counts the level-ups themselves also has a condition for the level.
    /// </summary>
    private static bool CountsMaterials(KQ_MissionBase vMission) => vMission.a_vCondition.Length < 2;

    /// <summary>Returns whether a mission only counts the clears of another stage than the current one.</summary>
    private static bool IsExplorationElsewhere(KQ_MissionBase vMission)
    {
        if (vMission.a_vMissionData.a_eMissionType != KQ_MissionType.advloop)
            return false;

        return vMission.a_lGUID != ExplorationGUID(Account.a_btSlotIndex, KQ_ResMGR.a_inst.a_iCurrentStageID);
    }

    /// <summary>
    /// Returns whether a grade is in a range that is stored as two digits: 35 means the grades from 3 to 5.
    /// </summary>
    private static bool IsInGradeRange(int iGrade, int iRange)
    {
        var bIsRange = iRange >= 10;
        return bIsRange && iGrade >= iRange / 10 && iGrade <= iRange % 10;
    }

    /// <summary>Counts one value of an event for all missions that count this type of condition.</summary>
    private void Count(Report dicReport, KQ_MissionConditionType eType)
    {
        foreach (var vMission in MissionsCounting(eType))
        {
            if (!MustWaitForPrevious(vMission) && Meets(dicReport, vMission))
                Count(vMission.a_vProgressCondition!, dicReport[eType], bIsTotal: eType is earn_star or char_levelup);
        }
    }

    /// <param name="bIsTotal">True if the value contains what was reported before.</param>
    private static void Count(KQ_MissionConditionBase vCondition, int iValue, bool bIsTotal)
    {
        var iCountedBefore = vCondition.a_iVirtualValue;
        var iAboveProgress = iValue - vCondition.a_iProgressValue;
        vCondition.a_iVirtualValue = bIsTotal
            ? Math.Max(iCountedBefore, iAboveProgress)
            : AddCapped(iCountedBefore, iValue);
    }

    /// <summary>
    /// Returns true if a mission does not count yet, because the player has to finish the previous one first.
    /// </summary>
    private bool MustWaitForPrevious(KQ_MissionBase vMission)
    {
        var vData = vMission.a_vMissionData;
        if (IsOpen(KQ_MissionType.loop, vData.a_iLinkMission))
            return true;

        var bCountsEarly = vData.a_eMissionType == KQ_MissionType.challenge && vData.a_bRewardRate;
        return !bCountsEarly && !vMission.a_bLinkRewarded;
    }

    /// <summary>Counts an item for missions that compare its grade, and possibly the kind of stage.</summary>
    private void ReportGrade(KQ_MissionConditionType eEarned, KQ_ItemBase vItem, KQ_StageType? eStage = null)
    {
        var dicReport = new Report { [eEarned] = 1, [condition_itemgrade] = (int)vItem.a_eGrade };
        if (eStage != null)
            dicReport[stage_type] = (int)eStage;
        AddMissionValue(dicReport);
    }

    /// <summary>
    /// Counts an item of the ancient set, for missions that also compare another value. That value is not counted
    /// itself: the number of a tab in the bag would otherwise count as that many items.
    /// </summary>
    private void ReportAncient(KQ_MissionConditionType eFilter, int iValue)
    {
        var dicReport = new Report
        {
            [liberate_ancient_item_acquisition] = 1,
            [eFilter] = iValue,
            [condition_class] = CurrentClassID,
        };
        Count(dicReport, liberate_ancient_item_acquisition);
    }
}
