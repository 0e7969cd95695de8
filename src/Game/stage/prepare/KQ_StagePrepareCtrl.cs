namespace Orvane.Game;

/// <summary>Shows one stage of the adventure before it starts, and holds what the player takes into it.</summary>
public partial class KQ_StagePrepareCtrl : KQ_Component, ILiveView
{
    private const int NoSpeaker = 255;

    public KQ_TopMenuCtrl? m_vTopMenuCtrl;
    public KQ_SuppressResultCtrl? m_vSuppressResult;

    /// <summary>By <see cref="E_StageCtrlButton"/>.</summary>
    [Needed]
    public Button[] m_vStageCtrlButton = [];

    /// <summary>By <see cref="E_ConsumItems"/>.</summary>
    [Needed]
    public KQ_ConsumItemCtrl[] m_vConsumItems = [];

    /// <summary>By <see cref="E_BoostItem"/>.</summary>
    [Needed]
    public KQ_BoostCtrl[] m_vBoostItems = [];

    [Needed]
    public KQ_SuppressionCtrl[] m_vSuppressionButtons = [];

    [Needed]
    public KQ_ExploreButtonCtrl[] m_vExploreButtons = [];

    /// <summary>Played whenever another stage is shown.</summary>
    public ScaleTween? m_vStageChangeEffect;

    /// <summary>The row of the mission that counts this stage's clears.</summary>
    public KQ_MissionCtrl? m_vExploreMission;

    public KQ_HottimeCtrl? m_vHottimeCtrl;

    /// <summary>Shown while the stage before has not been cleared.</summary>
    public SceneObject?[]? m_vStageStartLock;

    /// <summary>Which stage that is.</summary>
    [Needed]
    public Label m_vStageLockText = null!;

    [Needed]
    public Button m_vStart = null!;

    /// <summary>Tells how a hero grows stronger.</summary>
    public SceneObject? m_vLinkPopup;

    public LocalizedLabel? m_vLinkExplain;

    /// <summary>Lies on the start button while the points are too few.</summary>
    public SceneObject? m_vNoneActivePointBtn;

    private KQ_CharacterDB? m_vCHAR;
    private KQ_StageDB? m_vStageDB;

    public enum E_ConsumItems
    {
        HP,
        AP,
        DP,
    }

    public enum E_BoostItem
    {
        Gold,
        Exp,
        Item,
    }

    public enum E_StageCtrlButton
    {
        StagePrev_Button,
        StageNext_Button,
    }

    public KQ_SuppressResultCtrl? a_vSuppressResult => m_vSuppressResult;

    private static KQ_StageUI? Map => KQ_UIBase.a_vCurrentUI as KQ_StageUI;

    private KQ_StageData? Stage => m_vStageDB?.a_vStageData;

    // Between payment and start the boosts are used up, but still chosen.
    private static bool IsStarting => !Account.IsSyncAPI() || KQ_ResMGR.a_inst.a_bIsSwitching;

    public KQ_ConsumItemCtrl GetConsumItem(E_ConsumItems eItem) => m_vConsumItems[(int)eItem];

    public KQ_BoostCtrl GetBoostItem(E_BoostItem eItem) => m_vBoostItems[(int)eItem];

    public void Enable(bool bEnable, KQ_CharacterDB? vCHAR, KQ_StageDB? vStageDB)
    {
        (m_vCHAR, m_vStageDB) = (vCHAR, vStageDB);

        // The prompt would cover the countdown of a repeat, and be swept away by its next run.
        if (!bEnable)
            ReleasePrepareSetting();
        else if (!KQ_GameMGR.a_bConsecutivelyFlag)
            KQ_ShiftItemMGR.a_inst.DoOpenShiftCtrl(null);

        m_vTopMenuCtrl.OrNull()?.a_eMenuType = bEnable ? KQ_MenuStyle.StagePrepare : KQ_MenuStyle.StageSelect;
        m_vTopMenuCtrl.OrNull()?.ResetMenuStyle();
        Owner.SetActive(bEnable);
        if (bEnable)
            ResetPrepareWindow();
    }

    /// <summary>The record of the shown stage has been loaded anew.</summary>
    public void Follow(KQ_StageDB? vStageDB)
    {
        m_vStageDB = vStageDB;
        Redraw();
    }

    public void ReleasePrepareSetting()
    {
        Array.ForEach(m_vConsumItems, vItem => vItem.Release());
        Array.ForEach(m_vBoostItems, vBoost => vBoost.Release());
    }

    public void AddShownValues(ref StateHash hash)
    {
        hash.Add(IsStarting);
        hash.Add(KQ_TutorialMGR.a_inst.IsFreeInTutorial(KQ_TutorialTYPE.Adventure));
        hash.AddWealth();
        hash.AddBonusEvents();
        hash.AddBuffs();
        if (m_vCHAR == null)
            return;

        hash.Add(m_vCHAR.a_vAverageRating?.a_iRatingCodeAndLevel ?? 0);
        for (var eStat = KQ_StatType.AP; eStat <= KQ_StatType.HP; eStat++)
            hash.Add((long)m_vCHAR.GetSTAT(eStat));
    }

    /// <summary>What the player has chosen to take along stays, as far as he can still pay it.</summary>
    public void Redraw()
    {
        if (IsStarting || Stage == null)
            return;

        Array.ForEach(m_vConsumItems, vItem => vItem.ShowPay());
        ResetStageFacts();
        CheckAdventurePoint();
    }

    public void ResetPrepareWindow()
    {
        if (m_vCHAR == null || Stage == null)
            return;

        Array.ForEach(m_vConsumItems, vItem => vItem.ShowPay());
        m_vStageChangeEffect.OrNull()?.Restart();
        ResetStageFacts();
    }

    private void ResetStageFacts()
    {
        var vStage = Stage!;
        ResetLabels();
        m_vStageDB!.ShowStars(m_vClearRankingMark);
        ResetObtainList(vStage);
        ResetSuppressionCondition();
        Array.ForEach(m_vExploreButtons, vButton => vButton.ResetExploreButton(this));
        ResetExploreMission();
        m_vHottimeCtrl.OrNull()?.ResetEvent(KQ_StageType.mission, false);
        CheckNextStage();
        ResetAutoHunt(vStage);

        // Neither may vanish under the hand of somebody who leafs on: what lies beside it costs something.
        m_vStageCtrlButton[(int)E_StageCtrlButton.StagePrev_Button].Usable = vStage.a_vPrev != null;
        m_vStageCtrlButton[(int)E_StageCtrlButton.StageNext_Button].Usable = vStage.a_vNext != null;
    }

    /// <summary>Locks the start while the stage before is still to be cleared.</summary>
    public void CheckNextStage()
    {
        var vRequired = Stage is { } vStage && !m_vCHAR!.MayStart(vStage) ? vStage.a_vPrev : null;
        foreach (var vLock in m_vStageStartLock ?? [])
            vLock.OrNull()?.SetActive(vRequired != null);

        StageLock.Show(m_vStart, m_vStageLockText, vRequired);
    }

    public void ResetSuppressionCondition() =>
        Array.ForEach(m_vSuppressionButtons, vButton => vButton.ResetSuppression(this, m_vSuppressResult));

    public void ResetBoostItem() => Array.ForEach(m_vBoostItems, vBoost => vBoost.ResetBoost(this));

    public void ResetExploreMission()
    {
        if (!m_vExploreMission.Exists() || Stage is not { } vStage)
            return;

        var (vMissions, btSlot) = (KQ_MissionMGR.a_inst, Account.a_btSlotIndex);
        if (vMissions.GetMission(KQ_MissionType.advloop, btSlot, vStage.a_iID) == null)
            vMissions.AddStageLoopMission(btSlot, vStage.a_iID);

        if (vMissions.GetMission(KQ_MissionType.advloop, btSlot, vStage.a_iID) is { } vMission)
            m_vExploreMission.a_vMission = vMission;

        // Its place is the lock's.
        if (!m_vCHAR!.MayStart(vStage))
            m_vExploreMission.Owner.SetActive(false);
    }

    /// <summary>
    /// Selects the boosts that were used last time, unless the player has only stepped to the neighbouring stage.
    /// </summary>
    public void SetBoostItem(bool bActive)
    {
        if (!bActive)
            Array.ForEach(m_vBoostItems, vBoost => vBoost.OnBoostState());
    }

    /// <summary>For the next stage, and the next time that the game runs, once a start has taken its price.</summary>
    public void RememberBoosts()
    {
        Array.ForEach(m_vBoostItems, vBoost => vBoost.UpdateBoostUseState());
        KQ_ResMGR.a_inst.SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);
    }

    public void SetStageMsgBox()
    {
        if (
            Stage is { a_strMsgText.Length: > 0, a_iMsgNPCSprite: not NoSpeaker } vStage
            && !KQ_GameMGR.a_bConsecutivelyFlag
        )
        {
            CurrentScreen
                ?.ShowMessage(Localization.Get(vStage.a_strMsgText))
                .OrNull()
                ?.Get<KQ_MessageBoxCtrl>()
                .OrNull()
                ?.SetNPC(vStage.a_iMsgNPCSprite);
        }
    }

    public void CheckAdventurePoint()
    {
        if (Stage is { } vStage)
            m_vNoneActivePointBtn.OrNull()?.SetActive(!Account.CanPay(vStage) && m_vCHAR!.MayStart(vStage));
    }

    public void NoneAdventurePoint() => Map.OrNull()?.OpenShopLife();

    public void DoPrevStage() => StepTo(Stage?.a_vPrev);

    public void DoNextStage() => StepTo(Stage?.a_vNext);

    public void OnClickLinkButton(KQ_IndexCtrl? vCtrl)
    {
        ResetLocalizeKEY(
            m_vLinkExplain,
            vCtrl.OrNull()?.a_iIndex switch
            {
                0 => "text_key_ui_link_explain0",
                1 => "text_key_ui_link_explain1",
                2 => "text_key_ui_link_explain2",
                _ => null,
            }
        );
        m_vLinkPopup.OrNull()?.SetActive(true);
    }

    /// <summary>Hides the explanation; true when it was shown.</summary>
    public bool SetLinkPopupActiveState()
    {
        var bShown = m_vLinkPopup.OrNull()?.Active ?? false;
        m_vLinkPopup.OrNull()?.SetActive(false);
        return bShown;
    }

    public void OnClickShopPackage() => KQ_ShopMGR.a_inst.a_eShopCallTabType = KQ_ShopTabType.package;

    /// <summary>
    /// Asks the service for a run, or for a sweep of so many, with the chosen boosts. Input is off meanwhile.
    /// </summary>
    public void RequestStart(int iSweeps, Callback? onStarted)
    {
        int Cost(E_ConsumItems eItem) => iSweeps == 0 && GetConsumItem(eItem).isUse ? GetConsumItem(eItem).Pay : 0;

        CurrentScreen?.StartWithInputLocked(
            Account.DoAPI_STAGE_START(
                KQ_ResMGR.a_inst.a_iCurrentStageID,
                GetBoostItem(E_BoostItem.Gold).a_isUse,
                GetBoostItem(E_BoostItem.Exp).a_isUse,
                GetBoostItem(E_BoostItem.Item).a_isUse,
                iSweeps,
                Cost(E_ConsumItems.HP),
                Cost(E_ConsumItems.AP),
                Cost(E_ConsumItems.DP),
                false,
                onStarted
            )
        );
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        if (m_vHottimeCtrl.Exists())
            CurrentScreen?.AddHotTimeCtrl(m_vHottimeCtrl);
    }

    private void StepTo(KQ_StageData? vOther)
    {
        if (vOther == null || Map.OrNull() is not { } vMap)
            return;

        KQ_ResMGR.a_inst.a_iCurrentStageID = vOther.a_iID;
        if (vOther.a_iChapter == Stage!.a_iChapter)
        {
            vMap.OnSTAGE(vOther.a_iID, true);
            return;
        }

        Owner.SetActive(false);
        if (vOther.a_iChapter < Stage.a_iChapter)
            vMap.OnPREV();
        else
            vMap.OnNEXT();
    }
}
