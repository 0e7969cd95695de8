/*
 * Opens popups for which a second request does not stop at the first. Selectors, waiting screens
 * and the ad screen are replaced: ClosePopup destroys the old object and clears its field,
 * AddPopup fills the field again, and then the new controller gets its data. Mission, jackpot and
 * level-up objects are added over whatever is there. Results pass through OrNone or Exists before
 * use, so a popup that could not be made ends the call quietly. The fields belong to the whole
 * class, so its other openers see and can close what is opened here.
 */
using static Orvane.Game.KQ_Constant;

namespace Orvane.Game;

// The popups that are made anew at every call: in place of the open one, or over it.
public partial class KQ_UIBase
{
    /// <summary>
    /// Shares its template with OpenMissionArchivePopup; only the mission type given to ResetINFO
    /// makes the one daily and the other loop.
    /// </summary>
    public virtual void OpenMissionPopup() => AddMissionPopup(m_strMissionPopupUI).OrNone()?.ResetINFO(KQ_MissionType.daily);

    public virtual void OpenMissionArchivePopup() => AddMissionPopup(m_strMissionPopupUI).OrNone()?.ResetINFO(KQ_MissionType.loop);

    public virtual void OpenChallengeMissionPopup() => AddMissionPopup(m_strChallengeMissionPopupUI).OrNone()?.ResetChallengeINFO();

    /// <summary>
    /// No reference is kept, so two calls give two notices and ClosePopup cannot reach them.
    /// </summary>
    public void BeginLevelupLabelUI() => AddDynamicUI(m_strLevelupNotice, m_vPopupUIs);

    public void AddJackPotUI(KQ_ResourceData? vDATA, int iCount, byte btKind) =>
        AddPopup<KQ_JackPotCtrl>(m_strJackPotUI).OrNone()?.ResetUI(vDATA, iCount, btKind);

    public void CreateBuffRoot(SceneObject? vParent)
    {
        // Without this test a missing parent would not stop the call, because AddPopupAsItIs falls
        // back to m_vPopupUIs and the buffs would hang among the popups.
        if (vParent.Exists())
        {
            m_vBuffRoot = AddPopupAsItIs<KQ_BuffItemsCtrl>(m_strBuffItemsUI, vParent);
            m_vBuffRoot.OrNone()?.Init();
        }
    }

    /// <summary>The raid's tutorial skips the choice.</summary>
    public void OpenRaidSelect()
    {
        // The array is indexed by the tutorial's enum value. On this path the current screen
        // prepares the raid itself, and a selection that is already open is left alone.
        if (KQ_TutorialMGR.a_inst.a_vCanEXEC[(int)KQ_TutorialTYPE.Raid])
        {
            a_vCurrentUI.OrNone()?.RaidPrepareBegin();
            return;
        }

        // Must come before the assignment: overwriting the field first would leave the old popup
        // on screen with no reference to close it by.
        CloseRaidSelect();
        m_vRaidSelectCTRL = AddPopup<KQ_RaidSelecterCtrl>(m_strRaidSelectPopupUI);
    }

    public void CloseRaidSelect() => ClosePopup(ref m_vRaidSelectCTRL);

    /// <summary>A character who has chosen an ancient force goes straight on to the loader's scene.</summary>
    public void OpenAncientForcePopup(KQ_SceneLoader? vLoader)
    {
        // Runs ahead of the check, so an old popup goes away on both paths. A missing character
        // counts as one without an ancient force and gets the popup.
        CloseAncientForcePopup();
        if (Account.GetCharacterDB()?.a_vAncientForce != null)
        {
            vLoader.OrNone()?.LoadScene();
            return;
        }

        m_vAncientForcePopupCTRL = AddPopup<KQ_AncientForcePopupCtrl>(m_strAncientForcePopupUI);
        m_vAncientForcePopupCTRL.OrNone()?.ResetCTRL(vLoader);
    }

    public void CloseAncientForcePopup() => ClosePopup(ref m_vAncientForcePopupCTRL);

    /// <summary>True when it is shown. Goods of another kind leave an open selector as it is.</summary>
    public bool OpenUpgradeStoneSelector(int iShopID, KQ_MissionCtrl? vMission)
    {
        if (GoodsOfKind(iShopID, KQ_ShopGoodsType.UpgradeStone_bundle) is not { } vGoods)
            return false;

        CloseUpgradeStoneSelector();
        m_vUpgradeStoneSelectorCTRL = AddPopup<KQ_UpgradeStoneSelectorCtrl>(m_strUpgradeStoneSelectorPopupUI);
        m_vUpgradeStoneSelectorCTRL.OrNone()?.ResetCTRL(iShopID, vGoods.a_eTabType, vMission);
        // Asks the field instead of returning true, because AddPopup may yield nothing. The answer
        // is then false although the earlier selector has already been closed.
        return m_vUpgradeStoneSelectorCTRL.Exists();
    }

    public void CloseUpgradeStoneSelector() => ClosePopup(ref m_vUpgradeStoneSelectorCTRL);

    /// <summary>True when it is shown. Goods of another kind leave an open selector as it is.</summary>
    public bool OpenAncientTributeSelector(int iShopID)
    {
        if (GoodsOfKind(iShopID, KQ_ShopGoodsType.tribute_choice) is not { } vGoods)
            return false;

        CloseAncientTributeSelector();
        m_vAncientTributeSelectorCtrl = AddPopup<KQ_AncientTributeSelectorCtrl>(m_strAncientTributeSelector);
        m_vAncientTributeSelectorCtrl.OrNone()?.ResetCTRL(iShopID, vGoods.a_eTabType);
        return m_vAncientTributeSelectorCtrl.Exists();
    }

    public void CloseAncientTributeSelector() => ClosePopup(ref m_vAncientTributeSelectorCtrl);

    public virtual void OpenSuppressionAutoSellSetPopupUI(KQ_CallLocaleType eLocale, Callback? vResponse)
    {
        CloseSuppressionAutoSellSetPopupUI();
        m_vSuppressionAutoSellSetCTRL = AddPopup<KQ_AutoSellPopupCtrl>(m_strSetAutoSellPopuUI);
        m_vSuppressionAutoSellSetCTRL.OrNone()?.ResetCTRL(eLocale, vResponse);
    }

    public virtual void CloseSuppressionAutoSellSetPopupUI() => ClosePopup(ref m_vSuppressionAutoSellSetCTRL);

    public KQ_ChannelWaitingCtrl? CreateWaitingPopup()
    {
        // The new controller is returned unfilled: the caller supplies text and callbacks, as
        // OnExitWaitingTown does, and has to expect null.
        ClosePopup(ref m_vChannelWaitingCTRL);
        m_vChannelWaitingCTRL = AddPopup<KQ_ChannelWaitingCtrl>(m_strChannelWaitingPopupUI);
        return m_vChannelWaitingCTRL;
    }

    /// <summary>Counts down with that text and then goes to town.</summary>
    public void OnExitWaitingTown(string strKEY) =>
        CreateWaitingPopup().OrNone()?.ResetData(strKEY, [CreateEventDelegate(this, nameof(GoToTown))]);

    public void CreatePackagePopup(List<KQ_ADScreenItemDATA> vITEMs)
    {
        ClosePopup(ref m_vADScreenCTRL);
        m_vADScreenCTRL = AddPopup<KQ_ADScreenCtrl>(m_strADScreenPopup);
        if (m_vADScreenCTRL.Exists())
        {
            m_vADScreenCTRL.CreateADItem(vITEMs);
            m_vADScreenCTRL.AddPackagePoint();
        }
    }

    public KQ_ChallengeLevelPopupCtrl? CreateChallengeLevelPopup()
    {
        ClosePopup(ref m_vChallengeLevelPopupCtrl);
        m_vChallengeLevelPopupCtrl = AddPopup<KQ_ChallengeLevelPopupCtrl>(m_strChallengeLevelPopupUI);
        return m_vChallengeLevelPopupCtrl;
    }

    /// <summary>
    /// Gives null for three cases that callers need not tell apart: an ID of 0 or less, which is
    /// not even looked up, an unknown ID, and goods of another kind. A tribute_choice item asked
    /// for as UpgradeStone_bundle is such a mismatch.
    /// </summary>
    private static KQ_ShopData? GoodsOfKind(int iShopID, KQ_ShopGoodsType eKind) =>
        iShopID > 0 && KQ_ShopMGR.a_inst.GetShopData(iShopID) is { } vGoods && vGoods.a_eGoodsType == eKind ? vGoods : null;

    /// <summary>The newest mission popup takes over the family's reference.</summary>
    private KQ_MissionInfoCtrl? AddMissionPopup(string strPath)
    {
        var vCtrl = AddPopupAsItIs<KQ_MissionInfoCtrl>(strPath);
        // If nothing was made, the field keeps the popup it had, which can still be closed. The
        // return value is vCtrl and not the field, so that a failed call does not refill that
        // older popup with the new mission type.
        m_vMissionCTRL = vCtrl.OrNone() ?? m_vMissionCTRL;
        return vCtrl;
    }
}
