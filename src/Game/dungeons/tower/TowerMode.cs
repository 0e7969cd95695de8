using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;
using Success = Orvane.Game.KQ_ResultCtrl.eSuccessGroups;

namespace Orvane.Game;

[ModeOf(KQ_StageType.kaya)]
internal sealed class TowerMode : DungeonMode
{
    public override string TitleKey => "text_key_ui_kaya";

    public override IMAGE_TYPE? Icon => IMAGE_TYPE.kaya_key;

    public override KQ_ResourceType Price => KQ_ResourceType.kaya_key;

    public override KQ_ContentsMoveNPCType Keeper => KQ_ContentsMoveNPCType.kaya;

    public override KQ_MissionConditionType? Attempt => KQ_MissionConditionType.kaya_try;

    public override bool CarriesDrops => true;

    public override KQ_BuffOptionType? RewardBuff => KQ_BuffOptionType.kaya_reward;

    public override SHOW_ACTION_TYPE Boast => SHOW_ACTION_TYPE.Kaya;

    protected override string Emblem => "content_kaya";

    public override KQ_StageDB NewRecord() => new KQ_KayaTowerDB();

    public override void OnCleared(KQ_StageData vRow)
    {
        var vMissions = KQ_MissionMGR.a_inst;
        if (!vMissions.CompleteMissionCheck(KQ_MissionType.challenge, KQ_MissionConditionType.kaya_floor))
            vMissions.AddMissionValue(KQ_MissionConditionType.kaya_floor, vRow.a_iMission);

        vMissions.AddMissionValue(KQ_MissionConditionType.kaya_complete, 1);
    }

    public override void OfferWaysOn(KQ_ResultCtrl vWindow, KQ_PlayUI vStage, bool bHasNext)
    {
        base.OfferWaysOn(vWindow, vStage, bHasNext: false);
        vWindow.Switch(bHasNext, Success.btt_next_stage);
        vWindow.LeadOn(Success.btt_next_stage, vStage.Row?.a_vNext);
    }

    public override void ShowPrizes(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero)
    {
        vWindow.Hide(Line.reward_label);
        foreach (var (i, (eGoods, vCounts)) in vHero.a_vStageAddRewards.Index())
        {
            var (eType, iTotal, iBonus) = (KQ_ResourceData.GetResourceType(eGoods), vCounts.Sum(), 0);
            if (KQ_ResourceData.GetData(eType) is not { } vResource)
                continue;

            if (i == vHero.a_vStageAddRewards.Count - 1)
            {
                vWindow.Show(Line.public_top);
                vWindow.Write(Line.public_top, "text_key_format_total_ratio",
                    new LocalText(vResource.a_strNameKey), Account.GetResources(eType) + iTotal);
                iBonus = RaisedPart(iTotal);
            }

            // Not by its own kind, as which a tribute would read as a stock with its limit.
            Stage.OrNone()?.AddItem<KQ_MaterialBoxItemCtrl>(KQ_Constant.m_strItemMaterialKaya, vWindow.m_vPrizes.Owner).OrNone()
                ?.ResetITEM(eType, KQ_ResourceKind.etc, iTotal - iBonus, iBonus);
        }

        vWindow.m_vPrizes.RepositionNow();
    }
}
