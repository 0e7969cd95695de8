namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_ContinuityExploreResultCtrl? m_vContinuityExploreResultCTRL;
    protected KQ_ExtraRewardPopupCtrl? m_vExtraRewardPopupCtrl;

    /// <summary>After this stage has been cleared, the AI can play all later stages.</summary>
    private const int AutoPlayStageID = 31200;

    /// <summary>Shows what the runs of a repeated adventure have brought, if the repetition is over.</summary>
    public virtual void CheckContinuityExploreRsult()
    {
        var isStillRepeating = KQ_GameMGR.a_bConsecutivelyFlag;

        // Each victory pays gold and experience, so without them no run was won.
        var hasWonAnyRun = KQ_AccountMGR.a_inst.a_vContinuityReward is { m_lGold: > 0, m_lExp: > 0 };
        if (isStillRepeating || !hasWonAnyRun)
            return;

        ClosePopup(ref m_vContinuityExploreResultCTRL);
        m_vContinuityExploreResultCTRL = AddPopup<KQ_ContinuityExploreResultCtrl>(
            KQ_Constant.m_strContinuityResultInfoPopupUI
        );
        m_vContinuityExploreResultCTRL.OrNull()?.ShowContentsLabel();
    }

    public void OnCheckContinuityExploreRsult() => CheckContinuityExploreRsult();

    /// <summary>
    /// True if the hero has cleared the stage that another one requires. If not, a message tells the player which one
    /// it is.
    /// </summary>
    /// <param name="iID">Stage that the player wants to enter.</param>
    /// <param name="onTold">Called with that message.</param>
    public bool GetClearStage(int iID, Action<SceneObject?> onTold)
    {
        if (Account.GetCharacterDB()?.GetStageDB(iID)?.a_vStageData is not { } vStage)
            return false;

        if (DungeonMenu.IsUnlocked(vStage))
            return true;

        var strRequired = StageLock.FormatName(vStage.a_vRequired!);
        onTold(ShowMessage(Localization.Format("text_key_ui_required_stage", strRequired)));
        return false;
    }

    /// <summary>Returns the last adventure stage that the hero has cleared, or null.</summary>
    public KQ_StageData? GetMyLastStage() => Account.GetCharacterDB()?.GetFinalClearStageDB()?.a_vStageData;

    /// <summary>
    /// Says that the AI can play the following stages, if the hero has just cleared the stage that unlocks this. Shown
    /// once after each start of the game.
    /// </summary>
    public IEnumerator CheckStageClearForAutoPlay()
    {
        var hasJustUnlocked = GetMyLastStage() is { a_iID: AutoPlayStageID };
        if (m_bActiveAutoPlayMSG || !hasJustUnlocked)
            yield break;

        var vMessage = ShowMessage(Localization.Get("text_key_ui_activate_auto_play"));
        while (vMessage.Exists())
            yield return null;

        m_bActiveAutoPlayMSG = true;
    }

    /// <summary>Returns a stage whose extra reward the hero has earned but not claimed, or null.</summary>
    public KQ_StageData? GetExtraRewardSTAGE() =>
        Account
            .GetCharacterDB()
            ?.Missions.FirstOrDefault(vRecord => vRecord.a_eExtraRewardSTATE == KQ_ExtraRewardSTATE.waiting)
            ?.a_vStageData;

    /// <summary>Claims one extra reward that the hero has earned, and waits until the player has seen it.</summary>
    public IEnumerator TryGetExtraReward()
    {
        if (GetExtraRewardSTAGE() is not { a_vExtraRewardDATA: { } vReward } vStage)
            yield break;

        var isGear = vReward.a_eRewardsTYPE == KQ_ExtraRewardTYPE.equipment;
        if (isGear && Account.GetCharacterDB()!.IsFullInventory(vReward.a_iRewardsCount))
        {
            // The service would refuse the claim without a message. If a level reward waits too, the player has just
            // been told.
            var hasBeenTold = KQ_MissionMGR.a_inst.GetCompleteLevelUpMission() != null;
            var vMessage = hasBeenTold ? null : Account.PopupFullInventory(vReward.a_iRewardsCount);
            while (vMessage.Exists())
                yield return null;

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

        // True until the player has closed everything that shows the reward.
        while (IsExtraRewardSTEP())
            yield return null;
    }

    /// <summary>True while an extra reward is shown, or something that the player has opened from there.</summary>
    public virtual bool IsExtraRewardSTEP() =>
        m_vExtraRewardPopupCtrl.Exists()
        || m_vMysteryBoxCTRL.Exists()
        || a_vShopResultCTRL.Exists()
        || KQ_ShiftItemMGR.a_inst.a_vCtrl.Exists()
        || Account.IsFullBagMessageOpen;

    /// <summary>Called when the service has paid an extra reward: shows it in a popup.</summary>
    public void OnExtraReward(string strTitleKEY, KQ_ExtraRewardTYPE eRewardType, int iRewardID, int iCount)
    {
        var isKnownType = eRewardType < KQ_ExtraRewardTYPE.count;
        if (!isKnownType)
            return;

        m_vExtraRewardPopupCtrl = AddPopup<KQ_ExtraRewardPopupCtrl>(KQ_Constant.m_strExtraRewardPopupUI);
        m_vExtraRewardPopupCtrl.OrNull()?.ResetCTRL(strTitleKEY, eRewardType, iRewardID, iCount);
    }
}
