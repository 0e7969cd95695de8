using static Orvane.Game.KQ_MissionRewardType;

namespace Orvane.Game;

// The mission popups, and what the town and the world map do about missions when the player arrives.
public partial class KQ_UIBase
{
    protected KQ_MissionInfoCtrl? m_vMissionCTRL;
    protected KQ_ArchivePopupCtrl? m_vArchiveCTRL;
    private bool m_bToldOfRoom;

    public KQ_MissionInfoCtrl? a_vMissionCTRL
    {
        get => m_vMissionCTRL.OrNull();
        set => m_vMissionCTRL = value;
    }

    /// <summary>What waits for the hero's levels and for the bosses he has beaten, one after the other.</summary>
    public IEnumerator CollectWaitingRewards()
    {
        yield return Start(TryGetLevelUpReward());
        yield return Start(TryGetExtraReward());
    }

    /// <summary>Collects one reward for a level, and lasts until the player has seen it.</summary>
    public IEnumerator TryGetLevelUpReward()
    {
        if (KQ_MissionMGR.a_inst.GetCompleteLevelUpMission() is not { } vMission)
            yield break;

        if (vMission.a_vMissionData.a_eRewardType == item && IsBagFullFor(vMission.a_vMissionData.a_iRewardValue))
        {
            yield return ShowBagFullMessage(vMission.a_vMissionData.a_iRewardValue);
            yield break;
        }

        // On the manager, so that the chain moves on even if this screen is left meanwhile.
        yield return KQ_MissionMGR.a_inst.Start(
            Account.DoAPI_MISSION_GETREWARD(vMission, KQ_MissionData.NoElement, () =>
                a_vCurrentUI.OrNull()?.OnLevelUpReward(vMission)
            )
        );
        while (IsExtraRewardSTEP())
            yield return null;
    }

    public void OnLevelUpReward(KQ_MissionBase vMission)
    {
        var vData = vMission.a_vMissionData;
        var (eKind, iID) = vData.a_eRewardType switch
        {
            item or halcon_random => (
                KQ_ExtraRewardTYPE.equipment,
                KQ_ShopMGR.a_inst.GetShopData(vData.a_iRewardGroupID)?.a_iGambleGroupID ?? 0
            ),
            halcon when vData.a_iRewardGroupID is >= 0 and < (int)KQ_ElementType.Count => (
                KQ_ExtraRewardTYPE.resource,
                (int)KQ_ResourceType.fire_halcon + vData.a_iRewardGroupID
            ),
            < UpgradeStone_bundle and not halcon => (
                KQ_ExtraRewardTYPE.resource,
                (int)IconKinds.ResourceOfReward[vData.a_eRewardType]
            ),
            _ => (KQ_ExtraRewardTYPE.count, 0),
        };
        OnExtraReward("text_key_levelup_reward", eKind, iID, vData.a_iRewardValue);
    }

    /// <summary>Announces one finished achievement, and lasts while the player looks at it.</summary>
    public IEnumerator CheckCompleteLoopMission()
    {
        if (KQ_MissionMGR.a_inst.GetCompleteLoopLoopMission() is not { } vMission)
            yield break;

        var strTitle = Localization.Format(vMission.a_vMissionData.a_strTitleKey, vMission.a_vTitleValues);
        vMission.a_bPutOff = true;
        var vBox = AskToConfirm(
            Localization.Format("text_key_ui_level_up_mission_reward", strTitle),
            CreateEventDelegate(this, nameof(OpenMissionArchivePopup))
        );
        vBox.OrNull()?.Add<MisclickGuard>();
        while (vBox.Exists() || m_vMissionCTRL.Exists() || KQ_ShiftItemMGR.a_inst.a_vCtrl.Exists())
            yield return null;
    }

    public virtual void OpenArchivePopup()
    {
        if (!m_vArchiveCTRL.Exists())
            m_vArchiveCTRL = AddPopupUnchecked<KQ_ArchivePopupCtrl>(KQ_Constant.m_strArchivePopupUI);
    }

    public void OnCloseArchive() => ClosePopup(ref m_vArchiveCTRL);

    /// <summary>Shares its reference with the mission popups, and stays shut while one of them is open.</summary>
    public virtual void OpenAttendPopup()
    {
        if (!m_vMissionCTRL.Exists())
        {
            m_vMissionCTRL = AddPopupUnchecked<KQ_MissionInfoCtrl>(KQ_Constant.m_strAttendPopupUI);
            m_vMissionCTRL.OrNull()?.ResetAttendINFO();
        }
    }

    /// <summary>Closes a popup of the mission family, or whatever it has opened over itself.</summary>
    public void OnCloseAttendPopup()
    {
        if (KQ_ShiftItemMGR.a_inst.a_vCtrl.OrNull() is { } vShift)
            vShift.DoNextStep(false);
        else if (m_vRewardInfoCTRL.Exists())
            OnCloseRewardInfoCTRL();
        else if (m_vMissionCTRL.Exists() && m_vMissionCTRL.OnCheckBackButton())
            ClosePopup(ref m_vMissionCTRL);
    }

    public virtual void OpenMissionPopup() =>
        AddMissionPopup(KQ_Constant.m_strMissionPopupUI).OrNull()?.ResetINFO(KQ_MissionType.daily);

    [Harmless]
    public virtual void OpenMissionArchivePopup() =>
        AddMissionPopup(KQ_Constant.m_strMissionPopupUI).OrNull()?.ResetINFO(KQ_MissionType.loop);

    public virtual void OpenChallengeMissionPopup() =>
        AddMissionPopup(KQ_Constant.m_strChallengeMissionPopupUI).OrNull()?.ResetChallengeINFO();

    private static bool IsBagFullFor(int iPieces) => Account.GetCharacterDB()?.IsFullInventory(iPieces) == true;

    /// <summary>
    /// Says, once a visit, that a reward waits for room in the bag, and lasts until the player has read it.
    /// </summary>
    private IEnumerator ShowBagFullMessage(int iPieces)
    {
        // The box would end a repeat, whose next start asks for room by itself.
        if (m_bToldOfRoom || KQ_GameMGR.a_bConsecutivelyFlag)
            yield break;

        m_bToldOfRoom = true;
        var vBox = Account.OfferRoomForReward(iPieces);
        while (vBox.Exists() || KQ_ResMGR.a_inst.a_bIsSwitching)
            yield return null;
    }

    /// <summary>A mission has paid, and whatever the screen shows of the missions may be out of date.</summary>
    public virtual void OnMissionRewarded() { }

    /// <summary>The newest mission popup takes over the family's reference.</summary>
    private KQ_MissionInfoCtrl? AddMissionPopup(string strPath)
    {
        var vCtrl = AddPopupUnchecked<KQ_MissionInfoCtrl>(strPath);
        m_vMissionCTRL = vCtrl.OrNull() ?? m_vMissionCTRL;
        return vCtrl;
    }
}
