namespace Orvane.Game;

/// <summary>
/// World map of the adventure. Shows one chapter, and above it the window in which the player prepares a stage.
/// </summary>
public partial class KQ_StageUI : KQ_UIBase
{
    [AssetName(typeof(SceneObject))]
    private const string ItemSlot = "Prefabs/UI/Common/ui_item_small";

    /// <summary>Window in which the player prepares a stage.</summary>
    [Needed]
    public KQ_StagePrepareCtrl m_vPrepareWindow = null!;

    /// <summary>
    /// Part of the map that zooms in on a stage. Its animations lead from there to the whole chapter.
    /// </summary>
    [Needed]
    public SceneObject m_vSTAGERoot = null!;

    /// <summary>Plays these animations. Forwards, they show the whole chapter.</summary>
    [Needed]
    public TweenPlayer m_vStageSetCtrl = null!;

    /// <summary>Controls around the map. Hidden while the player prepares a stage.</summary>
    public SceneObject? m_vChapterSET;

    /// <summary>Animation that points out the current stage.</summary>
    public ScaleTween? m_vCurrentStageTween;

    public KQ_HottimeCtrl? m_vHottimeCtrl;

    /// <summary>The hero whose progress the map shows.</summary>
    private KQ_CharacterDB? m_vCHAR;

    /// <summary>Record of the stage that the player prepares.</summary>
    private KQ_StageDB? m_vStageDB;

    // True after the popups that wait for the player on their arrival have been shown.
    private bool m_bDonotInitPOPUPs;

    public override KQ_UITYPE a_eUITYPE => KQ_UITYPE.StageUI;

    public KQ_StagePrepareCtrl a_vPrepareWindow => m_vPrepareWindow;

    public SceneObject a_vSTAGERoot => m_vSTAGERoot;

    private static int CurrentStageID
    {
        get => KQ_ResMGR.a_inst.a_iCurrentStageID;
        set => KQ_ResMGR.a_inst.a_iCurrentStageID = value;
    }

    /// <summary>Opens the window in which the player prepares a stage.</summary>
    /// <param name="bKeepBoosts">True if the player comes from the stage before or after it.</param>
    public override void OnSTAGE(int iStageID, bool bKeepBoosts)
    {
        m_vStageDB = m_vCHAR?.GetStageDB(iStageID);
        if (m_vStageDB?.a_vStageData is not { } vStage)
            return;

        CurrentStageID = iStageID;
        m_vCHAR!.a_iChapterID = vStage.a_iChapter;
        m_vChapterSET.OrNull()?.SetActive(false);
        m_vPrepareWindow.Enable(true, m_vCHAR, m_vStageDB);
        m_vPrepareWindow.SetBoostItem(bKeepBoosts);

        // An NPC may have something to say about the stage.
        m_vPrepareWindow.SetStageMsgBox();

        // Without enough adventure points, a button that opens the shop covers the start button.
        m_vPrepareWindow.CheckAdventurePoint();
    }

    /// <summary>Closes that window, and shows the whole chapter again.</summary>
    public virtual void ClosePrepare()
    {
        m_vPrepareWindow.Enable(false, m_vCHAR, m_vStageDB);
        m_vChapterSET.OrNull()?.SetActive(true);
        m_vStageSetCtrl.PlayForward();

        // A sweep may have completed the daily mission that the icons belong to.
        OnStageObjectIcon();
        CurrentStageID = 0;
    }

    /// <summary>Zooms out to the whole chapter, or in on the current stage.</summary>
    public void OnDisableStageBtnSet(bool bEnable)
    {
        if (!bEnable && GetCurrentStageCtrl(CurrentStageID).OrNull() is { } vNode)
            ResetTweenPOS(vNode);

        m_vStageSetCtrl.Play(bEnable);
    }

    /// <summary>
    /// Sets the position of the map while it is zoomed in. The stage then has the same position on the screen as
    /// without zoom, and the edges of the map stay outside of the screen.
    /// </summary>
    public void ResetTweenPOS(KQ_StageCtrl vNode)
    {
        var fZoom = m_vSTAGERoot.Get<ScaleTween>()!.From.X;
        m_vSTAGERoot.Get<MoveTween>()!.From = vNode.Owner.LocalPosition * (1 - fZoom);
    }

    /// <summary>Returns the node of a stage, or null if another chapter is shown.</summary>
    public KQ_StageCtrl? GetCurrentStageCtrl(int iStageID) =>
        Nodes.FirstOrDefault(vNode => vNode.a_iStageID == iStageID);

    /// <summary>
    /// Selects the current stage. Returns true if there is nothing to select, so that the player can choose a stage.
    /// </summary>
    public virtual bool DoCurrentSTAGE()
    {
        if (CurrentStageID == 0 || m_vPrepareWindow.Owner.Active || m_vNodes.OrNull() is not { } vNodes)
            return true;

        return vNodes.DoCurrentSTAGE(CurrentStageID);
    }

    public override void AddShownValues(ref StateHash hash)
    {
        base.AddShownValues(ref hash);
        hash.AddMissions();
    }

    public override void Redraw()
    {
        base.Redraw();
        CalcStarCount();
        OnStageObjectIcon();
    }

    public override void OnMissionRewarded() => m_vPrepareWindow.ResetExploreMission();

    /// <summary>Called when the window of a sweep is closed: pays a reward for a new level.</summary>
    public void DoCloseSuppressionLevelUpReward() => Start(TryGetLevelUpReward());

    /// <summary>Saves the account, and loads the stage that the player prepares.</summary>
    public override void SaveAccountAndLoadScene(KQ_SceneLoader? vLoader)
    {
        if (vLoader.Exists() && m_vStageDB?.a_vStageData is { } vStage)
        {
            vLoader.SetTargetStage(vStage);
            base.SaveAccountAndLoadScene(vLoader);
        }
    }

    /// <summary>
    /// Called in every frame to handle the back key. Popups and windows handle the key before this, so here it leaves
    /// the map.
    /// </summary>
    public override void OnTouchBackButton()
    {
        var isInputDisabled = m_vUICamera.OrNull() is { Enabled: false };
        if (!Input.Back || !m_vBackLoader.Exists() || isInputDisabled)
            return;

        if (!KQ_TutorialMGR.a_inst.BlocksBackButton() && !IsExtraRewardSTEP())
            Leave();
    }

    public void Leave()
    {
        CancelConsecutivelyExplore();
        m_vBackLoader.OrNull()?.LoadScene();
    }

    /// <summary>Runs after a chapter has been opened: shows waiting popups, and selects the current stage.</summary>
    public IEnumerator CompleteENTER()
    {
        yield return Start(ProcessInitPOPUPs());

        while (IsInputLocked)
            yield return null;

        // The player may have started a stage between two popups.
        if (KQ_ResMGR.a_inst.a_bIsSwitching)
            yield break;

        // Selects the current stage, as if the player had clicked it. If there is none, the player can choose one now.
        var hasNothingToSelect = DoCurrentSTAGE();
        if (hasNothingToSelect)
            EnableINPUT(true);

        if (m_vCHAR != null)
            Start(PreloadNeighbourMaps(m_vCHAR.a_iChapterID));
    }

    /// <summary>
    /// Shows everything that waits for the player when they open the map, one popup after the other: whether the AI can
    /// play for them now, rewards, results of a repeated adventure, and better items.
    /// </summary>
    public IEnumerator ProcessInitPOPUPs()
    {
        var hasShownPopups = m_bDonotInitPOPUPs;
        if (hasShownPopups)
            yield break;

        var vWait = BeginWaitUI();

        // The player needs the input to close the popups.
        EnableINPUT(true);
        yield return Start(Account.DoAPI_LOAD_BUFFS(vWait, onFinish: null));
        DestroyUI(vWait);
        yield return Start(CheckStageClearForAutoPlay());
        yield return Start(CollectWaitingRewards());

        // A repeated adventure shows its results only after the last run.
        if (!KQ_GameMGR.a_bConsecutivelyFlag)
            yield return ShowResultsOfLastRuns();

        // CompleteENTER enables the input again when the player can choose a stage.
        EnableINPUT(false);
        KQ_TutorialMGR.a_inst.BeginTutorial();
        m_bDonotInitPOPUPs = true;
    }

    /// <summary>
    /// Shows what a repeated adventure has brought, completed missions, and items that are better than the equipped
    /// ones.
    /// </summary>
    private IEnumerator ShowResultsOfLastRuns()
    {
        CheckContinuityExploreRsult();
        while (m_vContinuityExploreResultCTRL.Exists())
            yield return null;

        yield return Start(CheckCompleteLoopMission());
        KQ_ShiftItemMGR.a_inst.DoOpenShiftCtrl(vFinish: null);
        while (KQ_ShiftItemMGR.a_inst.a_vCtrl.Exists())
            yield return null;
    }

    /// <summary>Reads the hero, and keeps input off until the map is shown.</summary>
    protected override void OnCreate()
    {
        base.OnCreate();
        m_fConsecutivelyTime = KQ_FormulaData.GetConsecutivelyExplorationWaittingTime();
        m_vCHAR = Account.GetCharacterDB();
        m_bUseBack = true;

        // The first map enters as if the player had turned to the next chapter.
        m_vENTER = m_vEnterNextCtrl;
        EnableINPUT(false);

        // This panel lists the bonus events of adventures. The screen updates it when one begins or ends.
        if (m_vHottimeCtrl.Exists())
        {
            m_vHottimeCtrl.ResetEvent(KQ_StageType.mission, bStageUI: true);
            AddHotTimeCtrl(m_vHottimeCtrl);
        }
    }

    /// <summary>Chooses the chapter, and opens its map.</summary>
    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();

        // Many windows of this screen show items, so load the slot for them before the first one opens.
        KQ_ResMGR.a_inst.LoadGlobalOBJ<SceneObject>(ItemSlot);
        ChooseChapter();
        if (a_vTopMenu.Exists())
            InitTopMenu(a_vTopMenu);

        // The map appears in the same way as after a change of the chapter.
        OnFinishEXIT();
    }

    private void InitTopMenu(KQ_TopMenuCtrl vTopMenu)
    {
        CreateBuffRoot(vTopMenu.a_vBuffUI);
        SkillNewCheck();
        vTopMenu.SetNewSkillMARK(a_bHasNewSKILL, a_bNewSkillCheckAtOnce);

        // Heroes with an ancient set have its soul, a buff. The icon is grey while the buff is not active.
        if (m_vCHAR?.a_vAncientForce != null)
            a_vBuffRoot.OrNull()?.AddNoBuffItem(KQ_NoBuff.AncientSoul);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        UpdateRepeat();
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        Ui.Current.Preloader.Expect([]);
    }

    /// <summary>Chooses the chapter that the map shows first.</summary>
    private void ChooseChapter()
    {
        SelectStageOfTutorial();
        var vCurrent = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, CurrentStageID);
        if (vCurrent is { a_eType: KQ_StageType.mission })
        {
            m_vCHAR?.a_iChapterID = vCurrent.a_iChapter;
        }
        else
        {
            // Without a current stage, there is nothing to repeat. The map shows the chapter that the player has seen
            // last.
            CurrentStageID = 0;
            CancelConsecutivelyExplore();
        }

        m_vCHAR?.NormalizeChapterID();
    }

    private void SelectStageOfTutorial()
    {
        var bNeedsTutorial = KQ_TutorialMGR.a_inst.a_vCanEXEC[(int)KQ_TutorialTYPE.Adventure];
        if (KQ_TutorialMGR.a_inst.NeedToPlayINTRO())
        {
            CurrentStageID = KQ_TutorialMGR.IntroStageID;
        }
        else if (bNeedsTutorial)
        {
            // The tutorial begins in the first chapter, where the player chooses a stage.
            CurrentStageID = 0;
            m_vCHAR?.a_iChapterID = 1;
        }
    }
}
