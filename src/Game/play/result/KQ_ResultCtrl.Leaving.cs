namespace Orvane.Game;

// All ways out of the window. They submit the earnings and load the next scene, or let the player go on playing.
public partial class KQ_ResultCtrl
{
    /// <summary>
    /// Loads the scene that follows when a run is given up: usually the town, or the world map while an adventure is
    /// repeated.
    /// </summary>
    public KQ_SceneLoader? m_vExitSceneLoader;

    /// <summary>Countdown to the next run while the game repeats an adventure.</summary>
    public SceneObject? m_vConsecutivelyObject;

    /// <summary>Seconds of that countdown.</summary>
    public Label? m_vConsecutivelyTimeLabel;

    // Seconds until the next run of a repeated adventure.
    private float m_fConsecutivelyTime;

    private int m_iShownRepeatSeconds = -1;

    // True while the player is leaving. Other buttons then do nothing.
    private bool m_bClosing;

    // True if the player has lost although the window was opened as for a victory.
    private bool m_bForfeited;

    /// <summary>Open question whether to leave the stage, or null.</summary>
    [NotContent]
    public SceneObject? a_vPopupMSG { get; set; }

    /// <summary>True while the earnings of a field are being sent to the service.</summary>
    [NotContent]
    public bool a_bDoSaveRES { get; set; }

    /// <summary>True after the player has chosen a way out, until it has failed or the next scene loads.</summary>
    public bool IsClosing => m_bClosing;

    /// <summary>Submits the earnings, and then loads the scene of a button.</summary>
    public void OnFinishStage(KQ_SceneLoader? vLoader) =>
        OnAPIStageResult(bExit: false, nameof(OnFinishStageComplete), vLoader);

    /// <summary>
    /// Submits the earnings, and then calls a method of this window. Some modes have another way to leave.
    /// </summary>
    /// <param name="bExit">True if the player gives up the run.</param>
    /// <param name="strFunc">Name of the method.</param>
    /// <param name="vLoader">Loader of the next scene, which is passed to the method.</param>
    public void OnAPIStageResult(bool bExit, string strFunc, KQ_SceneLoader? vLoader)
    {
        if (m_bClosing || !Stage.Exists() || m_vStageData == null)
            return;

        var hasWon = HasWon && !bExit;
        Mode.Leave(this, vLoader, hasWon, CreateEventDelegate(this, strFunc, [vLoader]));
    }

    /// <summary>
    /// Called when the earnings have been submitted. Loads the next scene, or restarts the game if the service has
    /// asked for that.
    /// </summary>
    public void OnFinishStageComplete(KQ_SceneLoader? vLoader)
    {
        if (Stage.OrNull() is not { } vStage)
            return;

        FinishStage(vStage);
        if (KQ_UIBase.IsRestartPending)
        {
            KQ_GameMGR.a_bConsecutivelyFlag = false;
            GotoStartUI();
        }
        else
        {
            vLoader.OrNull()?.LoadScene();
        }
    }

    /// <summary>Gives up the run and leaves the stage.</summary>
    public virtual void MissionStageExit() =>
        OnAPIStageResult(bExit: true, nameof(OnMissionStageExitComplete), vLoader: null);

    /// <summary>Does the same as <see cref="MissionStageExit"/>.</summary>
    public virtual void NotMissionStageExit() =>
        OnAPIStageResult(bExit: true, nameof(OnMissionStageExitComplete), vLoader: null);

    /// <summary>Gives up a fight of the guild war and leaves it.</summary>
    public virtual void TerritoryOrPlunderExit() =>
        OnAPIStageResult(bExit: true, nameof(OnTerritoryOrPlunderExit), vLoader: null);

    /// <summary>True until the window is destroyed, together with all of its parts.</summary>
    private bool IsWindowOpen => m_vExitSceneLoader.Exists();

    /// <summary>
    /// Called when the earnings have been submitted after the player has given up. Leaves the stage, unless the window
    /// has been closed in the meantime.
    /// </summary>
    /// <param name="vLoader">Loads the next scene. Null to return to the town.</param>
    public void OnMissionStageExitComplete(KQ_SceneLoader? vLoader)
    {
        // The earnings are no longer being sent.
        a_bDoSaveRES = false;

        if (!IsWindowOpen || Stage.OrNull() is not { } vStage)
            return;

        FinishStage(vStage);
        KQ_ResMGR.a_inst.a_iCurrentStageID = 0;
        KQ_GameMGR.a_bConsecutivelyFlag = false;
        if (vLoader.Exists())
            vLoader.LoadScene();
        else
            ReturnTown();
    }

    /// <summary>Leaves the stage after the hero's death, while the other players fight on.</summary>
    [Irreversible]
    public void OnLeaveFight() => OnExit();

    /// <summary>Leaves the stage in the way of its mode.</summary>
    public void OnExit()
    {
        if (!m_bClosing)
            Mode.Exit(this);
    }

    /// <summary>Leaves a stage with other players while the fight goes on.</summary>
    public void SaveCheckResource(KQ_SceneLoader? vLoader) => Mode.LeaveDuringFight(this, vLoader);

    /// <summary>Submits the earnings, and then loads the next scene or returns to the town.</summary>
    public void DoAPI_SaveCheck_Result(KQ_SceneLoader? vLoader) =>
        SubmitEarnings(HasWon, CreateEventDelegate(this, nameof(OnMissionStageExitComplete), [vLoader]));

    public void ResetSaveState(bool bSaving) => a_bDoSaveRES = bSaving;

    /// <summary>Returns to the scene from which the player has come, or to the town.</summary>
    public void ReturnTown()
    {
        if (KQ_ResMGR.a_inst.a_strLastScene is { Length: > 0 })
            m_vExitSceneLoader.OrNull()?.GoBACK();
        else
            m_vExitSceneLoader.OrNull()?.LoadScene();
    }

    /// <summary>Leaves the stage, and selects the next one on the world map.</summary>
    public void DoNext(KQ_SceneLoader? vLoader) => FinishAndSelect(m_vStageData?.a_vNext, vLoader);

    /// <summary>Leaves the stage, and selects the previous one on the world map.</summary>
    public void DoPrev(KQ_SceneLoader? vLoader) => FinishAndSelect(m_vStageData?.a_vPrev, vLoader);

    /// <summary>Leaves the stage, and opens the upgrade stones in the shop.</summary>
    public void OnButtonHalconBuy(KQ_SceneLoader? vLoader)
    {
        KQ_ShopMGR.a_inst.a_eShopCallTabType = KQ_ShopTabType.upgrade_stone;
        OnAPIStageResult(bExit: false, nameof(OnFinishStageComplete), vLoader);
    }

    /// <summary>
    /// Leaves the stage for another scene than the world map, such as the shop. This also stops repeating an adventure,
    /// because only the world map can start the next run.
    /// </summary>
    public void OnLeaveStage(KQ_SceneLoader? vLoader)
    {
        if (m_bClosing)
            return;

        OnFinishStage(vLoader);
        KQ_GameMGR.a_bConsecutivelyFlag = false;
    }

    /// <summary>Restarts the game from its first screen.</summary>
    public void GotoStartUI() => KQ_ResMGR.a_inst.Restart();

    /// <summary>
    /// Lets a scene loader lead into this stage again. Call it only after the service has accepted the new run.
    /// </summary>
    public void ResetSceneLoader(KQ_SceneLoader? vLoader)
    {
        if (m_vStageData != null)
            vLoader.OrNull()?.SetTargetStage(m_vStageData);
    }

    public void OnRetryGuildTerritory() => Stage.OrNull()?.OpenGuildTerritory(Mode.Type);

    public void OnTerritoryToScene(KQ_SceneLoader? vLoader) => vLoader.OrNull()?.LoadScene();

    public void ResetPlunderEnd() => KQ_TerritoryConfig.Held.a_bPlunderEndCheck = true;

    /// <summary>
    /// Counts down to the next run, and then starts it. Call it in every frame while the game repeats an adventure.
    /// </summary>
    public void ConsecutivelyExplore()
    {
        var bCanStartNextRun = IsGraded && !m_bClosing;
        m_vConsecutivelyObject.OrNull()?.SetActive(bCanStartNextRun);
        if (!bCanStartNextRun)
            return;

        m_fConsecutivelyTime -= Time.Delta;
        ShowSecondsToNextRun((int)m_fConsecutivelyTime);
        if (m_fConsecutivelyTime < 0 && m_vExitSceneLoader.Exists())
        {
            // If the stage can't be left yet, another countdown follows.
            m_fConsecutivelyTime = KQ_FormulaData.GetConsecutivelyExplorationWaittingTime();
            OnFinishStage(m_vExitSceneLoader);
        }
    }

    private void ShowSecondsToNextRun(int iSeconds)
    {
        if (iSeconds == m_iShownRepeatSeconds)
            return;

        m_iShownRepeatSeconds = iSeconds;
        ResetFormatKEY(m_vConsecutivelyTimeLabel, "text_key_seconds", iSeconds);
    }

    /// <summary>Asks whether to stop repeating the adventure.</summary>
    public void AskCancelConsecutivelyExplore()
    {
        // The second button has no callback, and only closes the question.
        var onOk = CreateEventDelegate(this, nameof(CancelConsecutivelyExplore));
        KQ_UIBase
            .a_vCurrentUI.OrNull()
            ?.MessageBox(
                KQ_MBType.TwoButton,
                Localization.Get("text_key_ui_ask_cancel_consecutively"),
                [m_strOkKEY, "text_key_ui_cancel"],
                [
                    [onOk],
                ]
            );
    }

    /// <summary>Stops repeating the adventure.</summary>
    public void CancelConsecutivelyExplore()
    {
        m_fConsecutivelyTime = KQ_FormulaData.GetConsecutivelyExplorationWaittingTime();
        KQ_GameMGR.a_bConsecutivelyFlag = false;
    }

    /// <summary>Closes the window with its closing cutscene, and the player goes on playing.</summary>
    public virtual void Resume()
    {
        if (m_bClosing)
            return;

        Stage.OrNull()?.UnlockMainCharCutscene();
        PlayClosingCutscene();

        // While the window fades out, its buttons still exist. Without this, the player could leave the stage and go on
        // playing it at the same time.
        m_bClosing = m_vCutsceneCtrl.OrNull()?.a_bPlaying == true;
    }

    /// <summary>Like <see cref="Resume"/>, but skips the closing cutscene after its first frames.</summary>
    public virtual void ResumeWithoutCutscene()
    {
        Resume();
        Start(SkipCutscene());

        IEnumerator SkipCutscene()
        {
            yield return null;
            yield return null;
            m_vCutsceneCtrl.OrNull()?.ReleaseCutscene();
        }
    }

    /// <summary>Called at the end of the closing cutscene: removes the window.</summary>
    public void CloseReslutWindow() => Stage.OrNull()?.RemoveResultWindow();

    /// <summary>Opens the settings of the game.</summary>
    public void PopupDeviceSetup() =>
        KQ_UIBase
            .a_vCurrentUI.OrNull()
            ?.OptionSettingOpen(KQ_UseOption.GameSetting, [KQ_UseOption.GeneralSettinge, KQ_UseOption.LanguageSetting]);

    public void ClosePopupMSG() => a_vPopupMSG = null;

    /// <summary>Follows a hint into the shop.</summary>
    internal void LeaveForShop(KQ_SceneLoader vShop) => Mode.LeaveForShop(this, vShop);

    /// <summary>Asks whether the player wants to leave the stage.</summary>
    internal void AskToQuit(string strKEY, Callback? onQuit) =>
        a_vPopupMSG = CurrentScreen?.AskToConfirm(Localization.Get(strKEY), onQuit, "text_key_ui_quit");

    /// <summary>
    /// Leaves after a few seconds, so that players can't escape an attack by leaving. The player can cancel the
    /// countdown.
    /// </summary>
    /// <param name="vThen">Called when the countdown ends.</param>
    internal void CountDownAndThen(params Callback?[] vThen)
    {
        if (CurrentScreen?.CreateWaitingPopup().OrNull() is not { } vCountdown)
            return;

        vCountdown.ResetData("text_key_ui_format_end_waitting", vThen);
        StaysOpenWhile.Set(vCountdown.Owner, () => this.Exists());
    }

    /// <summary>Submits the earnings of the stage, and disables all other ways out until that has ended.</summary>
    internal void SubmitEarnings(bool bWon, Callback? onSettled)
    {
        if (!m_bClosing && Stage.OrNull() is { } vStage)
            Close(vStage.SubmitEarnings(bWon, onSettled));
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        CloseQuestion();
    }

    /// <summary>Saves the settings, and notes a victory for the question whether the player likes the game.</summary>
    private void FinishStage(KQ_PlayUI vStage)
    {
        vStage.OnFinishSTATE(m_eResult, m_bSuccess);
        if (m_bSuccess && IsGraded && m_vStageData != null)
            KQ_FeedbackMGR.NoteStageCleared(m_vStageData.a_iID);
    }

    /// <summary>Closes the question whether to leave the stage, because the reason for it is gone.</summary>
    private void CloseQuestion()
    {
        CurrentScreen?.DestroyUI(a_vPopupMSG);
        ClosePopupMSG();
    }

    /// <summary>
    /// Runs a web call after which the player leaves the stage. Until it ends, all other ways out are disabled. If no
    /// scene is loading then, the call has failed, and the player can use the window again.
    /// </summary>
    private void Close(IEnumerator vCall)
    {
        Start(Submit());

        IEnumerator Submit()
        {
            m_bClosing = true;
            yield return vCall;
            m_bClosing = KQ_ResMGR.a_inst.a_bIsSwitching;
        }
    }

    /// <summary>Leaves the stage, and selects another one for the world map.</summary>
    private void FinishAndSelect(KQ_StageData? vRow, KQ_SceneLoader? vLoader)
    {
        if (m_bClosing)
            return;

        OnFinishStage(vLoader);
        if (vRow != null)
            KQ_ResMGR.a_inst.a_iCurrentStageID = vRow.a_iID;
    }
}
