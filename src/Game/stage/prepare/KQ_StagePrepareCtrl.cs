namespace Orvane.Game;

/// <summary>
/// Window on the world map in which the player prepares an adventure stage: shows the stage, and lets the player choose
/// boosts and buffs for it.
/// </summary>
public partial class KQ_StagePrepareCtrl : KQ_Component, ILiveView
{
    // Value of a_iMsgNPCSprite for stages without a message.
    private const int NoSpeaker = 255;

    public KQ_TopMenuCtrl? m_vTopMenuCtrl;
    public KQ_SuppressResultCtrl? m_vSuppressResult;

    /// <summary>
    /// Buttons that lead to the stages before and after this one. The index is an <see cref="E_StageCtrlButton"/>.
    /// </summary>
    [Needed]
    public Button[] m_vStageCtrlButton = [];

    /// <summary>Buffs that the player can buy for the run. The index is an <see cref="E_ConsumItems"/>.</summary>
    [Needed]
    public KQ_ConsumItemCtrl[] m_vConsumItems = [];

    /// <summary>Boosts that the player can use for the run. The index is an <see cref="E_BoostItem"/>.</summary>
    [Needed]
    public KQ_BoostCtrl[] m_vBoostItems = [];

    /// <summary>Buttons that sweep the stage, each for another number of runs.</summary>
    [Needed]
    public KQ_SuppressionCtrl[] m_vSuppressionButtons = [];

    /// <summary>Buttons that start the stage.</summary>
    [Needed]
    public KQ_ExploreButtonCtrl[] m_vExploreButtons = [];

    /// <summary>Animation that plays when another stage is shown.</summary>
    public ScaleTween? m_vStageChangeEffect;

    /// <summary>Mission that counts how often the hero has cleared this stage.</summary>
    public KQ_MissionCtrl? m_vExploreMission;

    public KQ_HottimeCtrl? m_vHottimeCtrl;

    /// <summary>Shown if the hero has to clear the stage before this one first.</summary>
    public SceneObject?[]? m_vStageStartLock;

    /// <summary>Says which stage the hero has to clear first.</summary>
    [Needed]
    public Label m_vStageLockText = null!;

    /// <summary>Button that starts the stage.</summary>
    [Needed]
    public Button m_vStart = null!;

    /// <summary>Button that repeats the stage.</summary>
    [Needed]
    public Button m_vRepeat = null!;

    /// <summary>Popup that explains how a hero gets stronger.</summary>
    public SceneObject? m_vLinkPopup;

    public LocalizedLabel? m_vLinkExplain;

    /// <summary>Covers the start button if the player has too few adventure points, and leads to the shop.</summary>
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

    /// <summary>
    /// True from the payment of a run until its stage opens. The window is not updated then, because the selected
    /// boosts have already been used up.
    /// </summary>
    private static bool IsStarting => !Account.IsSyncAPI() || KQ_ResMGR.a_inst.a_bIsSwitching;

    public KQ_ConsumItemCtrl GetConsumItem(E_ConsumItems eItem) => m_vConsumItems[(int)eItem];

    public KQ_BoostCtrl GetBoostItem(E_BoostItem eItem) => m_vBoostItems[(int)eItem];

    /// <summary>Opens the window for a stage, or closes it.</summary>
    public void Enable(bool bEnable, KQ_CharacterDB? vCHAR, KQ_StageDB? vStageDB)
    {
        m_vCHAR = vCHAR;
        m_vStageDB = vStageDB;
        if (bEnable)
            Open();
        else
            Close();
    }

    private void Open()
    {
        // Offers items that are better than the equipped ones.
        KQ_ShiftItemMGR.a_inst.DoOpenShiftCtrl(vFinish: null);

        SetTopMenu(KQ_MenuStyle.StagePrepare);
        Owner.SetActive(true);
        ResetPrepareWindow();
    }

    private void Close()
    {
        // Boosts and buffs do not stay selected.
        ReleasePrepareSetting();
        SetTopMenu(KQ_MenuStyle.StageSelect);
        Owner.SetActive(false);
    }

    private void SetTopMenu(KQ_MenuStyle eStyle)
    {
        m_vTopMenuCtrl.OrNull()?.a_eMenuType = eStyle;
        m_vTopMenuCtrl.OrNull()?.ResetMenuStyle();
    }

    /// <summary>Removes the selection of all boosts and buffs.</summary>
    public void ReleasePrepareSetting()
    {
        Array.ForEach(m_vConsumItems, vItem => vItem.Release());
        Array.ForEach(m_vBoostItems, vBoost => vBoost.Release());
    }

    /// <summary>Lists the values that the window shows, so that it is redrawn when one of them changes.</summary>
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
        hash.Add((long)m_vCHAR.GetSTAT(KQ_StatType.AP));
        hash.Add((long)m_vCHAR.GetSTAT(KQ_StatType.DP));
        hash.Add((long)m_vCHAR.GetSTAT(KQ_StatType.HP));
    }

    /// <summary>Updates the window. Selected boosts and buffs stay selected if the player can still pay them.</summary>
    public void Redraw()
    {
        if (IsStarting || Stage == null)
            return;

        Array.ForEach(m_vConsumItems, vItem => vItem.ResetConsum());
        ResetStageFacts();
        CheckAdventurePoint();
    }

    /// <summary>Shows a new stage.</summary>
    public void ResetPrepareWindow()
    {
        if (m_vCHAR == null || Stage == null)
            return;

        Array.ForEach(m_vConsumItems, vItem => vItem.ResetConsum());
        m_vStageChangeEffect.OrNull()?.Restart();
        ResetStageFacts();
    }

    /// <summary>Shows everything that the window says about the stage.</summary>
    private void ResetStageFacts()
    {
        var vStage = Stage!;
        ResetLabels();
        m_vStageDB!.ShowStars(m_vClearRankingMark);
        ResetObtainList(vStage);
        ResetSuppressionCondition();
        Array.ForEach(m_vExploreButtons, vButton => vButton.ResetExploreButton(this));
        ResetExploreMission();
        m_vHottimeCtrl.OrNull()?.ResetEvent(KQ_StageType.mission, bStageUI: false);

        // Locks the start button if the hero has to clear another stage first.
        CheckNextStage();

        // Before the first clear, the button only explains why the stage can't be repeated.
        m_vRepeat.Restyle(m_vStageDB.IsCleared ? "secondary" : "barred");
        ResetAutoHunt();
        UpdatePageButtons(vStage);
    }

    private void UpdatePageButtons(KQ_StageData vStage)
    {
        // These buttons are disabled and not hidden, so that the others stay in their places.
        m_vStageCtrlButton[(int)E_StageCtrlButton.StagePrev_Button].Usable = vStage.a_vPrev != null;
        m_vStageCtrlButton[(int)E_StageCtrlButton.StageNext_Button].Usable = vStage.a_vNext != null;
    }

    /// <summary>Locks the start button if the hero has to clear the stage before this one first.</summary>
    public void CheckNextStage()
    {
        var isLocked = Stage != null && !m_vCHAR!.MayStart(Stage);
        var vRequired = isLocked ? Stage!.a_vPrev : null;
        foreach (var vLock in m_vStageStartLock ?? [])
            vLock.OrNull()?.SetActive(vRequired != null);

        StageLock.Show(m_vStart, m_vStageLockText, vRequired);
    }

    /// <summary>Updates the buttons that sweep the stage.</summary>
    public void ResetSuppressionCondition() =>
        Array.ForEach(m_vSuppressionButtons, vButton => vButton.ResetSuppression(this, m_vSuppressResult));

    public void ResetBoostItem() => Array.ForEach(m_vBoostItems, vBoost => vBoost.ResetBoost(this));

    private static KQ_MissionBase? GetOrAddMissionOf(KQ_StageData vStage)
    {
        var vMissions = KQ_MissionMGR.a_inst;
        var btSlot = Account.a_btSlotIndex;
        if (vMissions.GetMission(KQ_MissionType.advloop, btSlot, vStage.a_iID) == null)
            vMissions.AddStageLoopMission(btSlot, vStage.a_iID);

        return vMissions.GetMission(KQ_MissionType.advloop, btSlot, vStage.a_iID);
    }

    /// <summary>Shows the mission that counts the clears of this stage, and creates it if necessary.</summary>
    public void ResetExploreMission()
    {
        if (!m_vExploreMission.Exists() || Stage is not { } vStage)
            return;

        if (GetOrAddMissionOf(vStage) is { } vMission)
            m_vExploreMission.a_vMission = vMission;
    }

    /// <summary>Selects the boosts that the player has used in the last stage.</summary>
    /// <param name="bActive">
    /// True if the player comes from the stage before or after this one. The selection then stays as it is.
    /// </param>
    public void SetBoostItem(bool bActive)
    {
        if (!bActive)
            Array.ForEach(m_vBoostItems, vBoost => vBoost.OnBoostState());
    }

    /// <summary>Shows the message of an NPC, if the stage has one. Not while the game repeats the stage.</summary>
    public void SetStageMsgBox()
    {
        if (KQ_GameMGR.a_bConsecutivelyFlag)
            return;

        if (Stage is not { a_strMsgText.Length: > 0, a_iMsgNPCSprite: not NoSpeaker } vStage)
            return;

        var vMessage = CurrentScreen?.ShowMessage(Localization.Get(vStage.a_strMsgText));
        vMessage.OrNull()?.Get<KQ_MessageBoxCtrl>().OrNull()?.SetNPC(vStage.a_iMsgNPCSprite);
    }

    /// <summary>Covers the start button with the way to the shop if the player has too few adventure points.</summary>
    public void CheckAdventurePoint()
    {
        if (Stage is { } vStage)
            m_vNoneActivePointBtn.OrNull()?.SetActive(!Account.CanPay(vStage));
    }

    /// <summary>Opens the adventure points in the shop.</summary>
    public void NoneAdventurePoint() => Map.OrNull()?.OpenShopLife();

    /// <summary>Shows the stage before this one.</summary>
    public void DoPrevStage() => StepTo(Stage?.a_vPrev);

    /// <summary>Shows the stage after this one.</summary>
    public void DoNextStage() => StepTo(Stage?.a_vNext);

    /// <summary>Explains one of the ways in which a hero gets stronger. The button's index says which one.</summary>
    public void OnClickLinkButton(KQ_IndexCtrl? vCtrl)
    {
        var strKey = vCtrl.OrNull()?.a_iIndex switch
        {
            0 => "text_key_ui_link_explain0",
            1 => "text_key_ui_link_explain1",
            2 => "text_key_ui_link_explain2",
            _ => null,
        };
        ResetLocalizeKEY(m_vLinkExplain, strKey);
        m_vLinkPopup.OrNull()?.SetActive(true);
    }

    /// <summary>Closes this explanation. Returns false if it was not open.</summary>
    public bool SetLinkPopupActiveState()
    {
        var bWasOpen = m_vLinkPopup.OrNull()?.Active ?? false;
        m_vLinkPopup.OrNull()?.SetActive(false);
        return bWasOpen;
    }

    public void OnClickShopPackage() => KQ_ShopMGR.a_inst.a_eShopCallTabType = KQ_ShopTabType.package;

    /// <summary>
    /// Asks the service to start a run or a sweep, with the selected boosts and buffs. Input is off until it replies.
    /// </summary>
    /// <param name="iSweeps">Number of runs in a sweep, or 0 for a run that is played. A sweep has no buffs.</param>
    /// <param name="onStarted">Called when the service has accepted the start.</param>
    public void RequestStart(int iSweeps, Callback? onStarted)
    {
        CurrentScreen?.StartWithInputLocked(
            Account.DoAPI_STAGE_START(
                KQ_ResMGR.a_inst.a_iCurrentStageID,
                GetBoostItem(E_BoostItem.Gold).a_isUse,
                GetBoostItem(E_BoostItem.Exp).a_isUse,
                GetBoostItem(E_BoostItem.Item).a_isUse,
                iSweeps,
                PriceOfBuff(E_ConsumItems.HP),
                PriceOfBuff(E_ConsumItems.AP),
                PriceOfBuff(E_ConsumItems.DP),
                onFinish: onStarted
            )
        );

        int PriceOfBuff(E_ConsumItems eItem)
        {
            // The price 0 means that the run doesn't have this buff.
            var vItem = GetConsumItem(eItem);
            return iSweeps == 0 && vItem.isUse ? vItem.Pay : 0;
        }
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        if (m_vHottimeCtrl.Exists())
            CurrentScreen?.AddHotTimeCtrl(m_vHottimeCtrl);
    }

    /// <summary>Shows another stage, which can be in the next or the previous chapter.</summary>
    private void StepTo(KQ_StageData? vOther)
    {
        if (vOther == null || Map.OrNull() is not { } vMap)
            return;

        KQ_ResMGR.a_inst.a_iCurrentStageID = vOther.a_iID;
        if (vOther.a_iChapter == Stage!.a_iChapter)
        {
            vMap.OnSTAGE(vOther.a_iID, bKeepBoosts: true);
            return;
        }

        // The map selects the stage after it has turned to the other chapter.
        Owner.SetActive(false);
        if (vOther.a_iChapter < Stage.a_iChapter)
            vMap.OnPREV();
        else
            vMap.OnNEXT();
    }
}
