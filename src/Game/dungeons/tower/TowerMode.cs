using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;
using Success = Orvane.Game.KQ_ResultCtrl.eSuccessGroups;

namespace Orvane.Game;

[ModeOf(KQ_StageType.kaya)]
internal sealed class TowerMode : DungeonMode
{
    public override string TitleKey => "text_key_ui_kaya";

    public override IMAGE_TYPE? Icon => IMAGE_TYPE.kaya_key;

    public override KQ_ResourceType Price => KQ_ResourceType.kaya_key;

    public override KQ_ContentsMoveNPCType EntranceNpc => KQ_ContentsMoveNPCType.kaya;

    public override KQ_MissionConditionType? StartCondition => KQ_MissionConditionType.kaya_try;

    public override bool KeepsEarlierDrops => true;

    public override KQ_BuffOptionType? RewardBuff => KQ_BuffOptionType.kaya_reward;

    public override SHOW_ACTION_TYPE ShowOffAction => SHOW_ACTION_TYPE.Kaya;

    protected override string EmblemSprite => "content_kaya";

    public override KQ_StageDB NewRecord() => new KQ_KayaTowerDB();

    public override void OnCleared(KQ_StageData vRow)
    {
        var vMissions = KQ_MissionMGR.a_inst;
        bool bFloorMissionsComplete = vMissions.CompleteMissionCheck(
            KQ_MissionType.challenge,
            KQ_MissionConditionType.kaya_floor
        );
        if (!bFloorMissionsComplete)
            vMissions.AddMissionValue(KQ_MissionConditionType.kaya_floor, vRow.a_iMission);

        vMissions.AddMissionValue(KQ_MissionConditionType.kaya_complete, 1);
    }

    /// <summary>Shows the button for the next floor, as the default button if the player has a dungeon key.</summary>
    public override void ShowNextButtons(KQ_ResultCtrl vWindow, KQ_PlayUI vStage, bool bHasNext)
    {
        // The tower has a button of its own, so hide the one that all modes share.
        base.ShowNextButtons(vWindow, vStage, bHasNext: false);
        vWindow.SetPartsActive(bHasNext, Success.btt_next_stage);
        vWindow.ChooseDefaultButton(Success.btt_next_stage, vStage.StageRow?.a_vNext);
    }

    /// <summary>
    /// Shows the reward for every clear of this floor, and before it the one for the first clear, if the hero gets it.
    /// </summary>
    public override void ShowVictoryRewards(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero)
    {
        vWindow.Hide(Line.reward_label);

        // The last reward is always the one for every clear.
        var vRewards = vHero.a_vStageAddRewards;
        foreach (var (i, (eGoods, vCounts)) in vRewards.Index())
        {
            var eResource = KQ_ResourceData.GetResourceType(eGoods);
            var vResource = KQ_ResourceData.GetData(eResource);
            if (vResource == null)
                continue;

            int iTotal = vCounts.Sum();
            bool bIsForEveryClear = i == vRewards.Count - 1;
            if (bIsForEveryClear)
                ShowNewBalance(vWindow, eResource, vResource, iTotal);

            // Buffs raise only the reward for every clear. The total contains their bonus, but the row shows it apart.
            int iBonus = bIsForEveryClear ? GetBuffBonus(iTotal) : 0;
            AddRewardRow(vWindow, eResource, iTotal - iBonus, iBonus);
        }

        vWindow.m_vRewardGrid.RepositionNow();
    }

    /// <summary>Shows how much of a resource the player has once the reward has been paid.</summary>
    private static void ShowNewBalance(
        KQ_ResultCtrl vWindow,
        KQ_ResourceType eResource,
        KQ_ResourceData vResource,
        int iReward
    )
    {
        long lBalance = Account.GetResources(eResource) + iReward;
        vWindow.Show(Line.public_top);
        vWindow.Write(
            Line.public_top,
            "text_key_format_total_ratio",
            new LocalizedText(vResource.a_strNameKey),
            lBalance
        );
    }

    private void AddRewardRow(KQ_ResultCtrl vWindow, KQ_ResourceType eResource, int iCount, int iBonus)
    {
        var vRow = Stage
            .OrNull()
            ?.AddItem<KQ_MaterialBoxItemCtrl>(KQ_Constant.m_strItemMaterialKaya, vWindow.m_vRewardGrid.Owner);

        // With the real kind of the resource, the row would also show the largest amount that the player can have.
        vRow.OrNull()?.ResetITEM(eResource, KQ_ResourceKind.etc, iCount, iBonus);
    }
}
