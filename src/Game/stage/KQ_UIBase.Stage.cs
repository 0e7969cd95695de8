namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_ContinuityExploreResultCtrl? m_vContinuityExploreResultCTRL;
    protected KQ_ExtraRewardPopupCtrl? m_vExtraRewardPopupCtrl;

    /// <summary>Clearing this stage opens automatic play for all that follow.</summary>
    private const int AutoPlayStageID = 31200;

    /// <summary>
    /// Shows what a run of repeated stages has brought, once it is over and if it has brought anything.
    /// </summary>
    public virtual void CheckContinuityExploreRsult()
    {
        if (
            KQ_GameMGR.a_bConsecutivelyFlag
            || KQ_AccountMGR.a_inst.a_vContinuityReward is not { m_lGold: > 0, m_lExp: > 0 }
        )
        {
            return;
        }

        ClosePopup(ref m_vContinuityExploreResultCTRL);
        m_vContinuityExploreResultCTRL = AddPopup<KQ_ContinuityExploreResultCtrl>(
            KQ_Constant.m_strContinuityResultInfoPopupUI
        );
        m_vContinuityExploreResultCTRL.OrNull()?.ShowContentsLabel();
    }

    public void OnCheckContinuityExploreRsult() => CheckContinuityExploreRsult();

    /// <summary>Whether the hero has cleared what this stage requires. If not, the player is told in a box.</summary>
    public bool GetClearStage(int iID, Action<SceneObject?> onTold)
    {
        if (Account.GetCharacterDB()?.GetStageDB(iID)?.a_vStageData is not { } vStage)
            return false;

        var bOpen = DungeonMenu.IsUnlocked(vStage);
        if (!bOpen)
        {
            onTold(
                ShowMessage(
                    Localization.Format(
                        "text_key_ui_required_stage",
                        Localization.Get(vStage.a_vRequired!.a_strNameKey)
                    )
                )
            );
        }

        return bOpen;
    }

    /// <summary>The highest stage of the adventure that the character has cleared.</summary>
    public KQ_StageData? GetMyLastStage() => Account.GetCharacterDB()?.GetFinalClearStageDB()?.a_vStageData;

    /// <summary>Tells, once in a run of the game, that automatic play has just been earned.</summary>
    public IEnumerator CheckStageClearForAutoPlay()
    {
        if (m_bActiveAutoPlayMSG || GetMyLastStage()?.a_iID != AutoPlayStageID)
            yield break;

        var vBox = ShowMessage(Localization.Get("text_key_ui_activate_auto_play"));
        while (vBox.Exists())
            yield return null;

        m_bActiveAutoPlayMSG = true;
    }

    public KQ_StageData? GetExtraRewardSTAGE() =>
        Account
            .GetCharacterDB()
            ?.Missions.FirstOrDefault(vRecord => vRecord.a_eExtraRewardSTATE == KQ_ExtraRewardSTATE.waiting)
            ?.a_vStageData;

    /// <summary>Claims one waiting extra reward, and lasts until the player has seen it.</summary>
    public IEnumerator TryGetExtraReward()
    {
        if (GetExtraRewardSTAGE() is not { a_vExtraRewardDATA: { } vReward } vStage)
            yield break;

        if (vReward.a_eRewardsTYPE == KQ_ExtraRewardTYPE.equipment && IsBagFullFor(vReward.a_iRewardsCount))
        {
            yield return ShowBagFullMessage(vReward.a_iRewardsCount);
            yield break;
        }

        var onPaid = CreateEventDelegate(
            this,
            nameof(OnExtraReward),
            "text_key_adv_extra_reward",
            vReward.a_eRewardsTYPE,
            vReward.a_iRewardsID,
            vReward.a_iRewardsCount
        );
        yield return Start(Account.DoAPI_GET_ADDITIONAL_REWARDS(vStage.a_iID, onPaid));
        while (IsExtraRewardSTEP())
            yield return null;
    }

    /// <summary>A reward is being presented, by its popup or by what that has opened.</summary>
    public virtual bool IsExtraRewardSTEP() =>
        m_vExtraRewardPopupCtrl.Exists()
        || m_vMysteryBoxCTRL.Exists()
        || a_vShopResultCTRL.Exists()
        || KQ_ShiftItemMGR.a_inst.a_vCtrl.Exists()
        || Account.AsksForRoom;

    public void OnExtraReward(string strTitleKEY, KQ_ExtraRewardTYPE eRewardType, int iRewardID, int iCount)
    {
        if (eRewardType >= KQ_ExtraRewardTYPE.count)
            return;

        m_vExtraRewardPopupCtrl = AddPopup<KQ_ExtraRewardPopupCtrl>(KQ_Constant.m_strExtraRewardPopupUI);
        m_vExtraRewardPopupCtrl.OrNull()?.ResetCTRL(strTitleKEY, eRewardType, iRewardID, iCount);
    }
}
