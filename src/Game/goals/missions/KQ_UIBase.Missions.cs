using static Orvane.Game.KQ_MissionRewardType;

namespace Orvane.Game;

// Opens the windows with missions. In the town and on the world map, also claims rewards when the player arrives there.
public partial class KQ_UIBase
{
    private static readonly (KQ_ExtraRewardTYPE, int) NoPicture = (KQ_ExtraRewardTYPE.count, 0);

    protected KQ_MissionInfoCtrl? m_vMissionCTRL;
    protected KQ_ArchivePopupCtrl? m_vArchiveCTRL;

    /// <summary>The open window with missions, or null.</summary>
    public KQ_MissionInfoCtrl? a_vMissionCTRL
    {
        get => m_vMissionCTRL.OrNull();
        set => m_vMissionCTRL = value;
    }

    /// <summary>
    /// Claims rewards for the hero's level, and then those for defeated bosses. Each is shown to the player.
    /// </summary>
    public IEnumerator CollectWaitingRewards()
    {
        yield return Start(TryGetLevelUpReward());
        yield return Start(TryGetExtraReward());
    }

    /// <summary>
    /// Claims a reward for the hero's level, if there is one, and waits until the player has seen it.
    /// </summary>
    public IEnumerator TryGetLevelUpReward()
    {
        var vMission = KQ_MissionMGR.a_inst.GetCompleteLevelUpMission();
        if (vMission == null)
            yield break;

        // This runs on the manager, so that the claim is finished even if the player leaves this screen.
        yield return KQ_MissionMGR.a_inst.Start(
            Account.DoAPI_MISSION_GETREWARD(vMission, KQ_MissionData.NoElement, () =>
                a_vCurrentUI.OrNull()?.OnLevelUpReward(vMission)
            )
        );

        // Wait until the player has closed the window with the reward, or the message that the bag is full.
        while (IsExtraRewardSTEP())
            yield return null;
    }

    /// <summary>Shows the reward for a new level.</summary>
    public void OnLevelUpReward(KQ_MissionBase vMission)
    {
        var vData = vMission.a_vMissionData;
        var (eKind, iID) = PictureOfReward(vData);
        OnExtraReward("text_key_levelup_reward", eKind, iID, vData.a_iRewardValue);
    }

    /// <summary>
    /// Asks the player whether to open the list of achievements, if one has a reward. Waits until the question and the
    /// list are closed.
    /// </summary>
    public IEnumerator CheckCompleteLoopMission()
    {
        // Achievements are the missions of the type "loop".
        var vAchievement = KQ_MissionMGR.a_inst.GetCompleteLoopLoopMission();
        if (vAchievement == null)
            yield break;

        var strTitle = Localization.Format(vAchievement.a_vMissionData.a_strTitleKey, vAchievement.a_vTitleValues);
        var vBox = AskToConfirm(
            Localization.Format("text_key_ui_level_up_mission_reward", strTitle),
            CreateEventDelegate(this, nameof(OpenMissionArchivePopup))
        );

        // A claimed reward can contain better gear, which another window then offers to equip.
        while (vBox.Exists() || m_vMissionCTRL.Exists() || KQ_ShiftItemMGR.a_inst.a_vCtrl.Exists())
            yield return null;
    }

    /// <summary>Opens the popup that leads to the missions, the achievements and the challenges.</summary>
    public virtual void OpenArchivePopup()
    {
        if (!m_vArchiveCTRL.Exists())
            m_vArchiveCTRL = AddPopupUnchecked<KQ_ArchivePopupCtrl>(KQ_Constant.m_strArchivePopupUI);
    }

    public void OnCloseArchive() => ClosePopup(ref m_vArchiveCTRL);

    /// <summary>Opens the attendance calendar, unless a window with missions is open.</summary>
    public virtual void OpenAttendPopup()
    {
        if (m_vMissionCTRL.Exists())
            return;

        m_vMissionCTRL = AddPopupUnchecked<KQ_MissionInfoCtrl>(KQ_Constant.m_strAttendPopupUI);
        m_vMissionCTRL.OrNull()?.ResetAttendINFO();
    }

    /// <summary>Closes the popup above the window with missions. If there is none, closes that window.</summary>
    public void OnCloseAttendPopup()
    {
        if (KQ_ShiftItemMGR.a_inst.a_vCtrl.OrNull() is { } vShift)
            vShift.DoNextStep(bEquip: false);
        else if (m_vRewardInfoCTRL.Exists())
            OnCloseRewardInfoCTRL();
        else if (m_vMissionCTRL.Exists() && m_vMissionCTRL.OnCheckBackButton())
            ClosePopup(ref m_vMissionCTRL);
    }

    /// <summary>Opens the window with the daily missions.</summary>
    public virtual void OpenMissionPopup() =>
        AddMissionPopup(KQ_Constant.m_strMissionPopupUI).OrNull()?.ResetINFO(KQ_MissionType.daily);

    /// <summary>Opens the window with the achievements.</summary>
    public virtual void OpenMissionArchivePopup() =>
        AddMissionPopup(KQ_Constant.m_strMissionPopupUI).OrNull()?.ResetINFO(KQ_MissionType.loop);

    public virtual void OpenChallengeMissionPopup() =>
        AddMissionPopup(KQ_Constant.m_strChallengeMissionPopupUI).OrNull()?.ResetChallengeINFO();

    /// <summary>
    /// Returns which picture the window for extra rewards shows for a level reward: an item of the shop, or a resource.
    /// </summary>
    private static (KQ_ExtraRewardTYPE Kind, int ID) PictureOfReward(KQ_MissionData vData)
    {
        switch (vData.a_eRewardType)
        {
            case UpgradeStone_bundle or ancient_ticket or costume_stone or reinforce_ticket:
                // Missions for levels never have these rewards.
                return NoPicture;
            case item or halcon_random:
                // The reward is an offer of the shop. The picture shows the group from which that offer draws.
                var iOfferID = vData.a_iRewardGroupID;
                var vOffer = KQ_ShopMGR.a_inst.GetShopData(iOfferID);
                return (KQ_ExtraRewardTYPE.equipment, vOffer?.a_iGambleGroupID ?? 0);
            case halcon:
                // A halcon is a stone of one element.
                var iElement = vData.a_iRewardGroupID;
                return PictureOfHalcon(iElement);
            default:
                var bIsResource = IconKinds.ResourceOfReward.TryGetValue(vData.a_eRewardType, out var eResource);
                return bIsResource ? (KQ_ExtraRewardTYPE.resource, (int)eResource) : NoPicture;
        }
    }

    /// <summary>Returns the picture of a halcon. There is one for each element, in the same order.</summary>
    private static (KQ_ExtraRewardTYPE Kind, int ID) PictureOfHalcon(int iElement)
    {
        var bIsElement = iElement is >= 0 and < (int)KQ_ElementType.Count;
        return bIsElement ? (KQ_ExtraRewardTYPE.resource, (int)KQ_ResourceType.fire_halcon + iElement) : NoPicture;
    }

    /// <summary>
    /// Called after the player has claimed a mission's reward. Screens that show missions update them here.
    /// </summary>
    public virtual void OnMissionRewarded() { }

    /// <summary>
    /// Opens a window with missions. If another one is open, the new one counts as the open window from now on.
    /// </summary>
    private KQ_MissionInfoCtrl? AddMissionPopup(string strPath)
    {
        var vCtrl = AddPopupUnchecked<KQ_MissionInfoCtrl>(strPath);
        m_vMissionCTRL = vCtrl.OrNull() ?? m_vMissionCTRL;
        return vCtrl;
    }
}
