namespace Orvane.Game;

/// <summary>The world map: one chapter at a time, and over it the window that prepares a stage.</summary>
public partial class KQ_StageUI : KQ_UIBase
{
    [AssetName(typeof(SceneObject))]
    private const string ItemSlot = "Prefabs/UI/Common/ui_item_small";
    private const float HandsOffSeconds = 20;

    [Needed]
    public KQ_StagePrepareCtrl m_vPrepareWindow = null!;

    /// <summary>What is zoomed towards a stage; its tweens run from there to the whole chapter.</summary>
    [Needed]
    public SceneObject m_vSTAGERoot = null!;

    /// <summary>Plays those tweens: forward shows the whole chapter.</summary>
    [Needed]
    public TweenPlayer m_vStageSetCtrl = null!;

    /// <summary>The widgets round the map, hidden while a stage is prepared.</summary>
    public SceneObject? m_vChapterSET;

    /// <summary>How the current stage's node calls attention to itself.</summary>
    public ScaleTween? m_vCurrentStageTween;

    public KQ_HottimeCtrl? m_vHottimeCtrl;

    private KQ_CharacterDB? m_vCHAR;
    private KQ_StageDB? m_vStageDB;
    private bool m_bDonotInitPOPUPs;

    public override KQ_UITYPE a_eUITYPE => KQ_UITYPE.StageUI;

    protected override bool CanFollowReload =>
        base.CanFollowReload && m_vPrepareWindow.a_vSuppressResult.OrNull() is not { Owner.ActiveInTree: true };

    public KQ_StagePrepareCtrl a_vPrepareWindow => m_vPrepareWindow;

    public SceneObject a_vSTAGERoot => m_vSTAGERoot;

    private static int CurrentStageID
    {
        get => KQ_ResMGR.a_inst.a_iCurrentStageID;
        set => KQ_ResMGR.a_inst.a_iCurrentStageID = value;
    }

    /// <param name="bFlag">The player has stepped here from the neighbouring stage, and keeps the chosen
    /// boosts.</param>
    public override void OnSTAGE(int iStageID, bool bFlag)
    {
        m_vStageDB = m_vCHAR?.GetStageDB(iStageID);
        if (m_vStageDB?.a_vStageData is not { } vStage)
            return;

        CurrentStageID = iStageID;
        m_vCHAR!.a_iChapterID = vStage.a_iChapter;
        m_vChapterSET.OrNull()?.SetActive(false);
        m_vPrepareWindow.Enable(true, m_vCHAR, m_vStageDB);
        m_vPrepareWindow.SetBoostItem(bFlag);
        m_vPrepareWindow.SetStageMsgBox();
        m_vPrepareWindow.CheckAdventurePoint();
    }

    public virtual void ClosePrepare()
    {
        m_vPrepareWindow.Enable(false, m_vCHAR, m_vStageDB);
        m_vChapterSET.OrNull()?.SetActive(true);
        m_vStageSetCtrl.PlayForward();

        // A sweep may have finished the daily mission that the icons point at.
        OnStageObjectIcon();
        CurrentStageID = 0;
    }

    /// <summary>Shows the whole chapter, or closes in on the current stage.</summary>
    public void OnDisableStageBtnSet(bool bEnable)
    {
        if (!bEnable && GetCurrentStageCtrl(CurrentStageID).OrNull() is { } vNode)
            ResetTweenPOS(vNode);

        m_vStageSetCtrl.Play(bEnable);
    }

    /// <summary>The node stays where it is on screen, so that the picture's edges never come into sight.</summary>
    public void ResetTweenPOS(KQ_StageCtrl vNode) =>
        m_vSTAGERoot.Get<MoveTween>()!.From = vNode.Owner.LocalPosition * (1 - m_vSTAGERoot.Get<ScaleTween>()!.From.X);

    public KQ_StageCtrl? GetCurrentStageCtrl(int iStageID) =>
        Nodes.FirstOrDefault(vNode => vNode.a_iStageID == iStageID);

    /// <summary>
    /// False when the map has begun to close in on the current stage, whose window then gives input back.
    /// </summary>
    public virtual bool DoCurrentSTAGE() =>
        CurrentStageID == 0
        || m_vPrepareWindow.Owner.Active
        || (m_vNodes.OrNull()?.DoCurrentSTAGE(CurrentStageID) ?? true);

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

    public void DoCloseSuppressionLevelUpReward() => Start(TryGetLevelUpReward());

    public override void SaveAccountAndLoadScene(KQ_SceneLoader? vLoader)
    {
        if (vLoader.Exists() && m_vStageDB?.a_vStageData is { } vStage)
        {
            vLoader.SetTargetStage(vStage);
            base.SaveAccountAndLoadScene(vLoader);
        }
    }

    /// <summary>
    /// Popups, the countdown and the windows take the key themselves; what arrives here leaves the map.
    /// </summary>
    public override void OnTouchBackButton()
    {
        if (!Input.Back || !m_vBackLoader.Exists() || m_vUICamera.OrNull() is { Enabled: false })
            return;

        if (!KQ_TutorialMGR.a_inst.BlocksBackButton() && !IsExtraRewardSTEP())
            Leave();
    }

    public void Leave()
    {
        CancelConsecutivelyExplore();
        m_vBackLoader.OrNull()?.LoadScene();
    }

    public IEnumerator CompleteENTER()
    {
        yield return Start(ProcessInitPOPUPs());

        // Between the popups the player may have chosen and started a stage himself.
        while (IsInputLocked)
            yield return null;
        if (KQ_ResMGR.a_inst.a_bIsSwitching)
            yield break;

        if (DoCurrentSTAGE())
            EnableINPUT(true);

        if (m_vCHAR != null)
            Start(ForecastNeighbours(m_vCHAR.a_iChapterID));
    }

    /// <summary>What waits for the player on arrival, one thing after another.</summary>
    public IEnumerator ProcessInitPOPUPs()
    {
        if (m_bDonotInitPOPUPs)
            yield break;

        var vWait = BeginWaitUI();
        EnableINPUT(true);
        yield return Start(Account.DoAPI_LOAD_BUFFS(vWait, null));
        DestroyUI(vWait);
        yield return Start(CheckStageClearForAutoPlay());

        // A repeat that nobody attends to must not wait for somebody to close a window.
        var bAttended = !Client.Current.IsPlayerAway && Input.SecondsIdle < HandsOffSeconds;
        if (!KQ_GameMGR.a_bConsecutivelyFlag || bAttended)
            yield return Start(CollectWaitingRewards());
        if (!KQ_GameMGR.a_bConsecutivelyFlag)
        {
            CheckContinuityExploreRsult();
            while (m_vContinuityExploreResultCTRL.Exists())
                yield return null;

            yield return Start(CheckCompleteLoopMission());
            KQ_ShiftItemMGR.a_inst.DoOpenShiftCtrl(null);
            while (KQ_ShiftItemMGR.a_inst.a_vCtrl.Exists())
                yield return null;
        }

        EnableINPUT(false);
        KQ_TutorialMGR.a_inst.BeginTutorial();
        m_bDonotInitPOPUPs = true;
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        m_fConsecutivelyTime = KQ_FormulaData.GetConsecutivelyExplorationWaittingTime();
        (m_vCHAR, m_vENTER, m_bUseBack) = (Account.GetCharacterDB(), m_vEnterNextCtrl, true);
        EnableINPUT(false);
        if (m_vHottimeCtrl.Exists())
        {
            m_vHottimeCtrl.ResetEvent(KQ_StageType.mission, true);
            AddHotTimeCtrl(m_vHottimeCtrl);
        }
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        KQ_ResMGR.a_inst.LoadGlobalOBJ<SceneObject>(ItemSlot);
        ChooseChapter();
        if (a_vTopMenu.Exists())
        {
            CreateBuffRoot(a_vTopMenu.a_vBuffUI);
            SkillNewCheck();
            a_vTopMenu.SetNewSkillMARK(a_bHasNewSKILL, a_bNewSkillCheckAtOnce);
            if (m_vCHAR?.a_vAncientForce != null)
                a_vBuffRoot.OrNull()?.AddNoBuffItem(KQ_NoBuff.AncientSoul);
        }

        OnFinishEXIT();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        UpdateRepeat();
    }

    protected override void OnReloaded()
    {
        base.OnReloaded();
        if (m_vCHAR == null)
            return;

        // A load sets the chapter to the last one that the hero has reached.
        m_vCHAR.a_iChapterID = m_iShownChapter;
        ResetSTAGEs();
        if (m_vPrepareWindow.Owner.Active && m_vStageDB?.a_vStageData is { } vStage)
            m_vPrepareWindow.Follow(m_vStageDB = m_vCHAR.GetStageDB(vStage.a_iID));
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        Ui.Current.Preloader.Expect([]);
    }

    private void ChooseChapter()
    {
        if (KQ_TutorialMGR.a_inst.NeedToPlayINTRO())
        {
            CurrentStageID = KQ_TutorialMGR.IntroStageID;
        }
        else if (KQ_TutorialMGR.a_inst.a_vCanEXEC[(int)KQ_TutorialTYPE.Adventure])
        {
            CurrentStageID = 0;
            m_vCHAR?.a_iChapterID = 1;
        }

        // A dungeon or a field that was played last has no place on this map.
        if (
            KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, CurrentStageID) is
            { a_eType: KQ_StageType.mission } vStage
        )
        {
            m_vCHAR?.a_iChapterID = vStage.a_iChapter;
        }
        else
        {
            CurrentStageID = 0;
            CancelConsecutivelyExplore();

            // Whoever has come to the end of a chapter goes on in the next.
            if (GetMyLastStage() is { a_vNext: { } vNext } vLast && vLast.a_iChapter == m_vCHAR?.a_iChapterID)
                m_vCHAR.a_iChapterID = vNext.a_iChapter;
        }

        m_vCHAR?.NormalizeChapterID();
    }
}
