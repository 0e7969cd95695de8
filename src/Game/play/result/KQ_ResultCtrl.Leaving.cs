namespace Orvane.Game;

// Every way out of the window: the result call that fits the stage and the scene after it, or back into play.
public partial class KQ_ResultCtrl
{
    /// <summary>Leads back when a run is given up, and to the world map between the runs of a repeat.</summary>
    public KQ_SceneLoader? m_vExitSceneLoader;

    /// <summary>Counts down to the next run of a repeat.</summary>
    public SceneObject? m_vConsecutivelyObject;

    public Label? m_vConsecutivelyTimeLabel;

    private float m_fConsecutivelyTime;
    private SceneObject? m_vStopQuestion;
    private int m_iShownRepeatSeconds = -1;

    // A second way out must not cross it.
    private bool m_bClosing;
    private bool m_bForfeited;

    /// <summary>The question whether to give the stage up.</summary>
    [NotContent]
    public SceneObject? a_vPopupMSG { get; set; }

    /// <summary>The earnings of a field are on their way to the service.</summary>
    [NotContent]
    public bool a_bDoSaveRES { get; set; }

    /// <summary>From the first way out that is taken until its call has failed or the scene goes.</summary>
    public bool IsClosing => m_bClosing;

    public void OnFinishStage(KQ_SceneLoader? vLoader) =>
        OnAPIStageResult(false, nameof(OnFinishStageComplete), vLoader);

    /// <summary>
    /// Settles the stay, and then runs the window's operation of that name, if the mode has no way of its own.
    /// </summary>
    public void OnAPIStageResult(bool bExit, string strFunc, KQ_SceneLoader? vLoader)
    {
        if (!m_bClosing && Stage.Exists() && m_vStageData != null && !EndsShow())
            Mode.Leave(this, vLoader, !bExit && HasWon, CreateEventDelegate(this, strFunc, [vLoader]));
    }

    public void OnFinishStageComplete(KQ_SceneLoader? vLoader)
    {
        if (Stage.OrNull() is not { } vStage)
            return;

        Finish(vStage);
        if (KQ_UIBase.IsRestartDue)
        {
            KQ_GameMGR.a_bConsecutivelyFlag = false;
            GotoStartUI();
        }
        else
        {
            vLoader.OrNull()?.LoadScene();
        }
    }

    public virtual void MissionStageExit() => OnAPIStageResult(true, nameof(OnMissionStageExitComplete), null);

    public virtual void NotMissionStageExit() => OnAPIStageResult(true, nameof(OnMissionStageExitComplete), null);

    public virtual void TerritoryOrPlunderExit() => OnAPIStageResult(true, nameof(OnTerritoryOrPlunderExit), null);

    public void OnMissionStageExitComplete(KQ_SceneLoader? vLoader)
    {
        a_bDoSaveRES = false;
        if (!m_vExitSceneLoader.Exists() || Stage.OrNull() is not { } vStage)
            return;

        Finish(vStage);
        KQ_ResMGR.a_inst.a_iCurrentStageID = 0;
        KQ_GameMGR.a_bConsecutivelyFlag = false;
        if (vLoader.Exists())
            vLoader.LoadScene();
        else
            ReturnTown();
    }

    /// <summary>
    /// Back, where no lobby button takes it. A hero may fall in the moment in which the player wants to pause, so a
    /// death asks first, unless the way out is a countdown that can be called off.
    /// </summary>
    public void OnBack()
    {
        if (m_bClosing || !MisclickGuard.AllowsKey())
            return;

        if (Offers(eDeathGroups.btt_give_up))
            AskToQuit("text_key_arena_give_up_ask", CreateEventDelegate(this, nameof(OnGiveUp), [null]));
        else if (Offers(eDeathGroups.exit) && Mode.ExitsAtOnce)
            AskToQuit("text_key_ui_result_leave_ask", CreateEventDelegate(this, nameof(OnExit)));
        else if (Offers(eDeathGroups.exit) || Offers(ePauseGroups.btt_exit))
            OnExit();
    }

    /// <summary>The exit of a fallen hero, whose fight goes on without him.</summary>
    [Irreversible]
    public void OnLeaveFight() => OnExit();

    public void OnExit()
    {
        if (!m_bClosing && !EndsShow())
            Mode.Exit(this);
    }

    public void SaveCheckResource(KQ_SceneLoader? vLoader) => Mode.LeaveDuringFight(this, vLoader);

    public void DoAPI_SaveCheck_Result(KQ_SceneLoader? vLoader) =>
        SubmitEarnings(HasWon, CreateEventDelegate(this, nameof(OnMissionStageExitComplete), [vLoader]));

    public void ResetSaveState(bool bSaving) => a_bDoSaveRES = bSaving;

    public void ReturnTown()
    {
        if (KQ_ResMGR.a_inst.a_strLastScene is { Length: > 0 })
            m_vExitSceneLoader.OrNull()?.GoBACK();
        else
            m_vExitSceneLoader.OrNull()?.LoadScene();
    }

    public void DoNext(KQ_SceneLoader? vLoader) => FinishAndChoose(m_vStageData?.a_vNext, vLoader);

    public void DoPrev(KQ_SceneLoader? vLoader) => FinishAndChoose(m_vStageData?.a_vPrev, vLoader);

    public void OnButtonHalconBuy(KQ_SceneLoader? vLoader)
    {
        KQ_ShopMGR.a_inst.a_eShopCallTabType = KQ_ShopTabType.upgrade_stone;
        OnAPIStageResult(false, nameof(OnFinishStageComplete), vLoader);
    }

    /// <summary>
    /// Finishes the run on a way that does not lead to the world map, where alone a repeat can go on.
    /// </summary>
    public void OnLeaveStage(KQ_SceneLoader? vLoader)
    {
        if (m_bClosing || EndsShow())
            return;

        // The map, to which he comes back from there, goes on with what he has just opened.
        FinishAndChoose(HasWon && m_vStageData?.a_vNext is { } vNext && IsNew(vNext) ? vNext : null, vLoader);
        KQ_GameMGR.a_bConsecutivelyFlag = false;
    }

    /// <summary>To the potions, if he should buy some.</summary>
    public void VisitShop(KQ_SceneLoader? vLoader)
    {
        if (ShouldBuyPotions)
            KQ_ShopMGR.a_inst.a_eShopCallTabType = KQ_ShopTabType.advpoint;

        OnLeaveStage(vLoader);
    }

    public void GotoStartUI() => KQ_ResMGR.a_inst.Restart();

    /// <summary>Aims the loader at this stage again. Only for a run that has been started with the service.</summary>
    public void ResetSceneLoader(KQ_SceneLoader? vLoader)
    {
        if (m_vStageData != null)
            vLoader.OrNull()?.SetTargetStage(m_vStageData);
    }

    public void OnRetryGuildTerritory() => Stage.OrNull()?.OpenGuildTerritory(Mode.Type);

    public void OnTerritoryToScene(KQ_SceneLoader? vLoader) => vLoader.OrNull()?.LoadScene();

    public void ResetPlunderEnd() => KQ_TerritoryConfig.Held.a_bPlunderEndCheck = true;

    public void ConsecutivelyExplore()
    {
        m_vConsecutivelyObject.OrNull()?.SetActive(IsGraded && !m_bClosing);
        if (!IsGraded || m_bClosing || m_vStopQuestion.Exists())
            return;

        m_fConsecutivelyTime -= Time.Delta;
        if ((int)m_fConsecutivelyTime != m_iShownRepeatSeconds)
        {
            ResetFormatKEY(
                m_vConsecutivelyTimeLabel,
                "text_key_seconds",
                m_iShownRepeatSeconds = (int)m_fConsecutivelyTime
            );
        }

        if (m_fConsecutivelyTime < 0 && m_vExitSceneLoader.Exists())
        {
            m_fConsecutivelyTime = KQ_FormulaData.GetConsecutivelyExplorationWaittingTime();
            OnFinishStage(m_vExitSceneLoader);
        }
    }

    public void AskCancelConsecutivelyExplore() =>
        m_vStopQuestion = KQ_UIBase
            .a_vCurrentUI.OrNull()
            ?.MessageBox(
                KQ_MBType.TwoButton,
                Localization.Get("text_key_ui_ask_cancel_consecutively"),
                [m_strOkKEY, "text_key_ui_cancel"],
                [
                    [CreateEventDelegate(this, nameof(CancelConsecutivelyExplore))],
                ],
                bTimer: true
            );

    public void CancelConsecutivelyExplore()
    {
        m_fConsecutivelyTime = KQ_FormulaData.GetConsecutivelyExplorationWaittingTime();
        KQ_GameMGR.a_bConsecutivelyFlag = false;
    }

    /// <summary>Gives the character back to the player and plays the window's cutscene.</summary>
    public virtual void Resume()
    {
        if (m_bClosing)
            return;

        Stage.OrNull()?.UnlockMainCharCutscene();
        m_vCutsceneCtrl.OrNull()?.Execute();

        // The buttons are still there while the window fades, and a run that ended now would go on being played.
        m_bClosing = m_vCutsceneCtrl.OrNull()?.a_bPlaying == true;
    }

    public virtual void ResumeWithoutCutscene()
    {
        Resume();
        Start(Release());

        IEnumerator Release()
        {
            yield return null;
            yield return null;
            m_vCutsceneCtrl.OrNull()?.ReleaseCutscene();
        }
    }

    public void CloseReslutWindow() => Stage.OrNull()?.RemoveResultWindow();

    public void PopupDeviceSetup() =>
        KQ_UIBase
            .a_vCurrentUI.OrNull()
            ?.OptionSettingOpen(KQ_UseOption.GameSetting, [KQ_UseOption.GeneralSettinge, KQ_UseOption.LanguageSetting]);

    public void ClosePopupMSG() => a_vPopupMSG = null;

    internal void LeaveForShop(KQ_SceneLoader vShop) => Mode.LeaveForShop(this, vShop);

    internal void AskToQuit(string strKEY, Callback? onQuit) =>
        a_vPopupMSG = CurrentScreen?.AskToConfirm(Localization.Get(strKEY), onQuit, "text_key_ui_quit");

    /// <summary>Lets some seconds pass first, so that nobody flees a blow.</summary>
    internal void CountDownAndThen(params Callback?[] vThen)
    {
        if (CurrentScreen?.CreateWaitingPopup().OrNull() is not { } vCountdown)
            return;

        vCountdown.ResetData("text_key_ui_format_end_waitting", vThen);
        StaysOpenWhile.Set(vCountdown.Owner, () => this.Exists());
    }

    internal void SubmitEarnings(bool bWon, Callback? onSettled)
    {
        if (!m_bClosing && Stage.OrNull() is { } vStage)
            Close(vStage.SubmitEarnings(bWon, onSettled));
    }

    /// <summary>What was asked about is over.</summary>
    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        DropQuestion();
    }

    /// <summary>Whoever has won the stage that shows what the game is like may be asked how he likes it.</summary>
    private void Finish(KQ_PlayUI vStage)
    {
        vStage.OnFinishSTATE(m_eResult, m_bSuccess);
        if (m_bSuccess && IsGraded && m_vStageData != null)
            KQ_FeedbackMGR.NoteClear(m_vStageData.a_iID);
    }

    private static bool IsNew(KQ_StageData vRow) =>
        Account.GetCharacterDB()?.GetStageDB(vRow.a_iID)?.IsCleared == false;

    private void DropQuestion()
    {
        CurrentScreen?.DestroyUI(a_vPopupMSG);
        ClosePopupMSG();
    }

    private void Close(IEnumerator vCall)
    {
        Start(Closing());

        IEnumerator Closing()
        {
            m_bClosing = true;
            yield return vCall;
            m_bClosing = KQ_ResMGR.a_inst.a_bIsSwitching;
        }
    }

    private void FinishAndChoose(KQ_StageData? vRow, KQ_SceneLoader? vLoader)
    {
        if (m_bClosing || EndsShow())
            return;

        OnAPIStageResult(false, nameof(OnFinishStageComplete), vLoader);
        if (vRow != null)
            KQ_ResMGR.a_inst.a_iCurrentStageID = vRow.a_iID;
    }
}
