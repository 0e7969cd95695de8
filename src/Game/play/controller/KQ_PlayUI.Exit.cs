namespace Orvane.Game;

// End of a stage: the exit action of the level script, a lost room, and the result window, which also shows deaths and
// pauses.
public partial class KQ_PlayUI
{
    // After a victory, the last enemies have this many seconds to die before they are removed.
    private const float MaxSecondsOfDying = 5;

    // Seconds that are added to the countdown of a dead hero while the last enemies die.
    private const float RevivalGrace = 10;

    // Announcement that is shown over the fight, or null.
    private SceneObject? m_vBanner;

    /// <summary>True while the window of a result or a death is open, but not during a pause.</summary>
    public bool ShowsOutcome => a_vResultUI.Exists() && !m_bPaused;

    /// <summary>Ends the fight, waits until the last enemies have died, and opens the result window.</summary>
    public IEnumerator ExitMission(KQ_ActionExit? vAction, KQ_OBJBase? vHost)
    {
        m_bPendingResult = EndFight(vAction, PositionOf(vHost));
        yield return WaitForDyingEnemies();
        yield return ShowPendingResult();
    }

    /// <summary>
    /// Waits until all enemies have died, and removes those that take too long. Time during a pause does not count.
    /// </summary>
    private IEnumerator WaitForDyingEnemies()
    {
        var fWaited = 0f;
        while (true)
        {
            yield return null;
            if (!a_bCanPlay)
                continue;

            fWaited += Time.Delta;
            var bAreAllDead = SpawnedEnemies().Count == 0;
            if (bAreAllDead || fWaited >= MaxSecondsOfDying)
                break;
        }

        SpawnedEnemies().ForEach(vUnit => vUnit.Remove());
    }

    /// <summary>
    /// Ends the stage like the exit action of its level script, unless the script has already done so.
    /// </summary>
    internal void FinishLevel()
    {
        if (m_bLockAction)
            return;

        var vActions = Level.GetRows<KQ_ActionData>(KQ_ChartType.Action);
        var vExit = vActions.FirstOrDefault(vRow => vRow.a_eType == KQ_ActionType.exit);
        if (vExit != null)
            OnACTION_EXIT(new(vExit, vCtrl: null), m_vMainChar);
    }

    /// <summary>
    /// Shows an announcement over the fight. It replaces the previous one, and is not shown beside a result window.
    /// </summary>
    public void ShowBanner(SceneObject? vTemplate)
    {
        DestroyUI(m_vBanner);
        m_vBanner = a_vResultUI.Exists() ? null : vTemplate.OrNull()?.Clone();
        AddDynamicUI(m_vBanner, m_vPopupUIs);
    }

    public void ShowBanner(string strTemplate) => ShowBanner(KQ_ResMGR.a_inst.Load<SceneObject>(strTemplate));

    /// <summary>
    /// Opens the result window for a victory, a defeat, a death or a pause, and pays what the hero has earned in an
    /// adventure.
    /// </summary>
    /// <param name="bNetworkFail">True if the connection to the room is lost for good.</param>
    /// <param name="bSuccess">True for a victory, and also for a pause, because nothing is lost.</param>
    /// <param name="bPause">True if the player has paused the game.</param>
    /// <param name="bDieUI">True if the main character has died and can be revived.</param>
    public void ResetResultWindow(bool bNetworkFail, bool bSuccess, bool bPause, bool bDieUI)
    {
        var isTooLateToPause = bSuccess && bPause && a_vResultUI.Exists();
        if (isTooLateToPause || Hero is not { } vHero || StageRow is not { } vRow)
            return;

        if (OpenResultWindow(bPause).OrNull() is not { } vWindow)
            return;

        var isDefeat = !bSuccess && !bPause;
        if (isDefeat)
            m_vMainChar!.DisableWeapon();

        var eResult = CalcOutcome(vRow, bSuccess, bPause);
        PayAndShowEarnings(vWindow, vHero, vRow, eResult, bDieUI);
        vWindow.ShowGuideCtrl(bPause);
        vWindow.ShowResultMenuCtrl(bPause);
        vWindow.ShowRetryNeedItem(eResult.IsVictory());
        if (!bPause)
            (Mode as AdventureMode)?.OnResult(vHero, bSuccess);

        if (bNetworkFail)
            vWindow.FailNetWorkUI(vRow.a_eType);

        // A mercenary may play without their player, so nobody might press the button that leads out.
        var isMercenary = KQ_ResMGR.a_inst.a_lMercenaryHost != 0;
        var isRunOver = !bPause && !bDieUI;
        if (isMercenary && isRunOver)
            vWindow.CountdownAndExit();
    }

    /// <summary>Returns Pause, Failed, or the grade of a victory, which depends on the time.</summary>
    private KQ_StageResult CalcOutcome(KQ_StageData vRow, bool bSuccess, bool bPause)
    {
        if (!bSuccess)
            return KQ_StageResult.Failed;

        return bPause ? KQ_StageResult.Pause : vRow.CalcResult((long)(a_vGamePanel.OrNull()?.a_fTimer ?? 0));
    }

    /// <summary>
    /// Pays the reward of a victory in an adventure, and fills the result window. The reward comes first, because the
    /// window shows the earnings and the level with it.
    /// </summary>
    private void PayAndShowEarnings(
        KQ_ResultCtrl vWindow,
        KQ_CharacterDB vHero,
        KQ_StageData vRow,
        KQ_StageResult eResult,
        bool bDieUI
    )
    {
        // In a room, the clock would run on behind the window that shows its time.
        var isVictory = eResult.IsVictory();
        if (isVictory || m_bFinished)
            a_vGamePanel.OrNull()?.PauseTimer(true);

        var iPreviousLevel = vHero.a_iLevel;
        if (isVictory)
            (Mode as AdventureMode)?.Reward(vRow, vHero, eResult);

        FillResultWindow(vWindow, vHero, eResult, bDieUI);
        vWindow.m_vNewLevel.OrNull()?.SetActive(vHero.a_iLevel > iPreviousLevel);
        Mode.ShowEarnings(vWindow, vHero, isVictory);
    }

    /// <summary>
    /// Opens an empty result window, and pauses the game if the player has asked for that. Returns null if it fails.
    /// </summary>
    private KQ_ResultCtrl? OpenResultWindow(bool bPause)
    {
        a_vResultUI = AddPopup<KQ_ResultCtrl>(KQ_Constant.m_strResultUI);
        if (a_vResultUI.OrNull() is not { } vWindow)
            return null;

        CloseAnnouncements();

        m_bPaused = bPause;
        SaveProgress(vWindow, bOnlyEarnings: bPause);
        if (bPause)
        {
            // The player has opened this window, and may answer at once.
            vWindow.Owner.Get<MisclickGuard>().OrNull()?.Enabled = false;
            SetPause(true);
        }

        return vWindow;
    }

    /// <summary>Ends the stage for a player who can no longer return to the room.</summary>
    /// <param name="bKick">True if the other players have voted to remove this player.</param>
    public virtual void ShowExitResultWindow(bool bKick)
    {
        ShowGameUIs(false);
        if (bKick)
            Start(Unconnect());
        else
            Mode.OnRoomLost();
    }

    /// <summary>
    /// Opens the result window again after the room is lost for good. A live duel is then lost. In other modes the
    /// service knows the result, so the window opens as for a victory.
    /// </summary>
    public void ReShowDisableResultWindow()
    {
        DestroyUI(m_vArenaReadyPopupUI);
        CloseResultWindow();

        var isLost = Mode is LiveDuelMode;
        ResetResultWindow(bNetworkFail: true, bSuccess: !isLost, bPause: false, bDieUI: false);
        if (isLost)
            ShowMessage(Localization.Get("text_key_areana_net_error"));

        m_vCutScene.OrNull()?.Execute();
    }

    /// <summary>Closes the result window and continues the game.</summary>
    public void RemoveResultWindow()
    {
        if (a_vResultUI.Exists())
        {
            CloseResultWindow();
            m_bPaused = false;
            SetPause(false);
        }
    }

    /// <summary>Saves the local settings when the player leaves a finished stage.</summary>
    public void OnFinishSTATE(KQ_StageResult eResult, bool bSuccess)
    {
        if (Hero != null && a_vStageDB != null)
            KQ_ResMGR.a_inst.SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);
    }

    /// <summary>Returns the enemies that the level has spawned and that have not been removed yet.</summary>
    private List<KQ_UnitBase> SpawnedEnemies() =>
        GetUnitList<KQ_UnitBase>(m_vMainChar, KQ_RelationType.enemy, bCheckSpawnGroup: true, bExceptRelationNone: true)
        ?? [];

    internal void CloseResultWindow()
    {
        DestroyUI(a_vResultUI.OrNull()?.Owner);
        a_vResultUI = null;
    }

    /// <summary>Ends the fight, and starts the cutscene of a victory. Returns true if the player has won.</summary>
    /// <param name="vAction">Names the cutscene. Null if the mode plays one itself.</param>
    /// <param name="vHostPOS">Place of the object that has ended the fight. The cutscene can be relative to it.</param>
    private bool EndFight(KQ_ActionExit? vAction, Vector3 vHostPOS)
    {
        StopPlay();

        var isDead = m_vMainChar.OrNull()?.IsDie() == true;
        if (isDead && a_vResultUI.Exists())
            StopRevivalCountdown(a_vResultUI);

        var hasWon = DecideWinner(isDead);

        // In a field, the others can win while this hero is dead. The player then sees no cutscene of a victory.
        var hasMissedVictory = isDead && a_bIsField;
        if (vAction != null && hasWon && !hasMissedVictory)
            PlayVictoryCutscene(vAction, vHostPOS);

        return hasWon;
    }

    /// <summary>Removes the enemies, and takes control of the hero away from the player.</summary>
    private void StopPlay()
    {
        // The buttons of a pause window would no longer work, because the input is switched off below.
        if (m_bPaused)
            RemoveResultWindow();

        KillEnemiesAndStopScript();
        EnableINPUT(false);
        m_vMainChar.OrNull()?.a_isAutoPlay = false;

        // Some objects in the background only appear or disappear now.
        KQ_BGObjectCtrl.OnFinishScene();

        // The hero's strongest skill plays a cutscene. It would disturb that of the victory, because both move the
        // camera.
        LockMainCharCutscene();
    }

    /// <summary>Kills all enemies, and stops the level script, so that it neither reacts nor sends new ones.</summary>
    private void KillEnemiesAndStopScript()
    {
        // These deaths fire triggers at the end of the frame. By then the script must be locked, so they do nothing.
        RemoveUNITs(KQ_RelationType.enemy, iGroupID: 0, bExceptRelationNone: true);
        m_bLockAction = true;

        // Monsters that are still waiting for their delay no longer appear.
        m_dicSpawnDATA.Clear();
    }

    /// <summary>Stops the countdown of a revival. If it ended now, the run would count as failed.</summary>
    private void StopRevivalCountdown(KQ_ResultCtrl vWindow)
    {
        vWindow.a_bCounterFlag = false;

        // The last enemies need this time to die.
        m_vMainChar!.a_fRemainRevivalTime += RevivalGrace;
    }

    private void PlayVictoryCutscene(KQ_ActionExit vAction, Vector3 vHostPOS)
    {
        foreach (var iGroup in vAction.a_vGroups)
        {
            foreach (var vSpawn in PickSpawns(iGroup))
                ExecCutscene(vSpawn, vHostPOS);
        }
    }

    /// <summary>
    /// Returns true if the player has won. Only a duel can end in a defeat here: in all other modes, the exit action
    /// means that the stage is cleared.
    /// </summary>
    private bool DecideWinner(bool isDead)
    {
        if (Mode is OneOnOneMode vDuel)
            return vDuel.FinishFight(isDead);

        StopBots();
        return true;
    }

    /// <summary>Removes what was announced over the fight, because it would cover the result window.</summary>
    private void CloseAnnouncements()
    {
        HideToast();
        DestroyUI(m_vEntranceCTRL.OrNull()?.Owner);
        DestroyUI(m_vPopupUIs.OrNull()?.Find<KQ_JackPotCtrl>().OrNull()?.Owner);
        DestroyUI(m_vBanner);
    }

    /// <summary>
    /// In a field, saves the earnings that the window shows for as long as it is open. All other progress is saved at
    /// once, too.
    /// </summary>
    /// <param name="bOnlyEarnings">
    /// True for a pause, which saves no more than necessary, so that no message covers its buttons.
    /// </param>
    private void SaveProgress(KQ_ResultCtrl vWindow, bool bOnlyEarnings)
    {
        if (!bOnlyEarnings)
            m_fSecondsSinceSave = SecondsBetweenSaves;

        if (Mode.SavesDuringPlay)
            vWindow.Start(SaveShownEarnings(vWindow));
    }

    /// <summary>
    /// Fills the result window with the level and experience of the hero, and lets the mode show the outcome. This
    /// comes last, because many modes hide some of the other values.
    /// </summary>
    private void FillResultWindow(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, KQ_StageResult eResult, bool bDieUI)
    {
        vWindow.ResetExp(vHero.a_lStageEXP, vHero.a_lBonusEXP);
        vWindow.ResetMerit(lMERIT: 0, bSHOW: false);
        vWindow.ResetExpRate(vHero.a_lLevelEXP, vHero.a_lMaxEXP);
        vWindow.ResetLevel(vHero.a_iLevel);
        vWindow.ResetEvent(a_eStageType);
        vWindow.a_bDieUI = bDieUI;

        // Keys no longer control the hero. KQ_KeyInputCtrl switches them on again when the window closes.
        if (eResult != KQ_StageResult.Pause && vWindow.a_vKeyInputCtrl.Exists())
            KQ_KeyInputCtrl.SetKeyInput(false);

        Mode.ShowOutcome(vWindow, vHero, eResult, bSuccess: eResult != KQ_StageResult.Failed);
    }
}
