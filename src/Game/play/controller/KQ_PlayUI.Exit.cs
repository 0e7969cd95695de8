namespace Orvane.Game;

// The ends of a run: the script's exit, a lost room, and the window that each of them, a death and a pause open.
public partial class KQ_PlayUI
{
    private const float LongestDying = 5;
    private const float RevivalGrace = 10;

    private SceneObject? m_vBanner;

    /// <summary>The window of a result or a death is up, not that of a pause.</summary>
    public bool ShowsOutcome => a_vResultUI.Exists() && !m_bPaused;

    /// <summary>It switches input off itself, so it asks only the pause registry whether play goes on.</summary>
    public IEnumerator ExitMission(KQ_ActionExit? vAction, KQ_OBJBase? vHost)
    {
        m_bVerdict = EndFight(vAction, PositionOf(vHost));
        var fWaited = 0f;
        do
        {
            yield return null;
            fWaited += a_bCanPlay ? Time.Delta : 0;
        } while (!a_bCanPlay || (fWaited < LongestDying && SpawnedEnemies() != null));

        SpawnedEnemies()?.ForEach(vUnit => vUnit.Remove());
        if (m_bVerdict != null && a_vResultUI.Exists())
        {
            CloseResultWindow();
            yield return null;
        }

        ShowVerdict();
    }

    /// <summary>Ends the level as its script does, unless that has been quicker.</summary>
    internal void FinishLevel()
    {
        if (
            !m_bLockAction
            && Level
                .GetRows<KQ_ActionData>(KQ_ChartType.Action)
                .FirstOrDefault(vRow => vRow.a_eType == KQ_ActionType.exit)
                is { } vExit
        )
        {
            OnACTION_EXIT(new(vExit, null), m_vMainChar);
        }
    }

    /// <summary>
    /// Announces something over the fight, in place of what was announced last, and never beside a window.
    /// </summary>
    public void ShowBanner(SceneObject? vTemplate)
    {
        DestroyUI(m_vBanner);
        m_vBanner = a_vResultUI.Exists() ? null : vTemplate.OrNull()?.Clone();
        AddDynamicUI(m_vBanner, m_vPopupUIs);
    }

    public void ShowBanner(string strTemplate) => ShowBanner(KQ_ResMGR.a_inst.Load<SceneObject>(strTemplate));

    public void ResetResultWindow(bool bNetworkFail, bool bSuccess, bool bPause, bool bDieUI)
    {
        if ((bSuccess && bPause && a_vResultUI.Exists()) || Hero is not { } vHero || Row is not { } vRow)
            return;

        a_vResultUI = AddPopup<KQ_ResultCtrl>(KQ_Constant.m_strResultUI);
        if (a_vResultUI.OrNull() is not { } vWindow)
            return;

        // What was announced over the fight would stand out beside the window.
        HideToast();
        DestroyUI(m_vEntranceCTRL.OrNull()?.Owner);
        DestroyUI(m_vPopupUIs.OrNull()?.Find<KQ_JackPotCtrl>().OrNull()?.Owner);
        DestroyUI(m_vBanner);
        m_bPaused = bPause;
        m_vCamera3D.OrNull()?.a_bBesideWindow = true;

        // What the window of a field tells of is saved with it. A pause sends no more than that, so that nothing covers
        // its buttons.
        m_fUnsaved = bPause ? m_fUnsaved : SecondsBetweenSaves;
        if (Mode.SavesDuringPlay)
            vWindow.Start(SaveWhatItTells(vWindow));

        if (bPause)
            SetPause(true);
        else if (!bSuccess)
            m_vMainChar!.DisableWeapon();

        var bCleared = bSuccess && !bPause;
        var iLevel = vHero.a_iLevel;
        var eResult =
            bCleared ? vRow.CalcResult((long)(a_vGamePanel.OrNull()?.a_fTimer ?? 0))
            : bSuccess ? KQ_StageResult.Pause
            : KQ_StageResult.Failed;

        // In a room the clock would run on behind the window, which shows it.
        if (bCleared || m_bDecided)
            a_vGamePanel.OrNull()?.PauseTimer(true);

        if (bCleared)
            (Mode as AdventureMode)?.Reward(vRow, vHero, eResult);

        FillOutcome(vWindow, vHero, eResult, bSuccess, bDieUI);
        vWindow.m_vNewLevel.OrNull()?.SetActive(vHero.a_iLevel > iLevel);
        Mode.ShowEarnings(vWindow, vHero, bCleared);
        vWindow.ShowGuideCtrl(bPause);
        vWindow.ShowResultMenuCtrl(bPause);
        vWindow.ShowRetryNeedItem(bCleared);
        if (!bPause)
            (Mode as AdventureMode)?.OnResult(vHero, bSuccess);

        if (bNetworkFail)
            vWindow.FailNetWorkUI(vRow.a_eType);

        // Nobody may be sitting before a mercenary's screen.
        if (!bPause && !bDieUI && KQ_ResMGR.a_inst.a_lMercenaryHost != 0)
            vWindow.CountdownAndExit();
    }

    /// <summary>Ends the stage for a player who has lost the room, or was voted out of it.</summary>
    public virtual void ShowExitResultWindow(bool bKick)
    {
        ShowGameUIs(false);
        if (bKick)
            Start(Unconnect());
        else
            Mode.OnRoomLost();
    }

    public void ReShowDisableResultWindow()
    {
        DestroyUI(m_vArenaReadyPopupUI);
        CloseResultWindow();

        // In the arena the service says who has won; a live duel has nobody to ask, and is lost with its room.
        var bLost = Mode is LiveDuelMode;
        ResetResultWindow(bNetworkFail: true, bSuccess: !bLost, bPause: false, bDieUI: false);
        if (bLost)
            ShowMessage(Localization.Get("text_key_areana_net_error"));

        m_vCutScene.OrNull()?.Execute();
    }

    public void RemoveResultWindow()
    {
        if (a_vResultUI.Exists())
        {
            CloseResultWindow();
            m_bPaused = false;
            SetPause(false);
        }
    }

    public void OnFinishSTATE(KQ_StageResult eResult, bool bSuccess)
    {
        if (Hero != null && a_vStageDB != null)
            KQ_ResMGR.a_inst.SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);
    }

    private List<KQ_UnitBase>? SpawnedEnemies() =>
        GetUnitList<KQ_UnitBase>(m_vMainChar, KQ_RelationType.enemy, bCheckSpawnGroup: true, bExceptRelationNone: true);

    internal void CloseResultWindow()
    {
        DestroyUI(a_vResultUI.OrNull()?.Owner);
        a_vResultUI = null;
        m_vCamera3D.OrNull()?.a_bBesideWindow = false;
    }

    /// <summary>Answers whether the player has won.</summary>
    private bool EndFight(KQ_ActionExit? vAction, Vector3 vHostPOS)
    {
        // A pause in the frame of the last blow would stop the time that the end waits for, with no input left to
        // resume.
        if (m_bPaused)
            RemoveResultWindow();

        // The triggers of these deaths fire at the end of the frame, and must find the script locked.
        RemoveUNITs(KQ_RelationType.enemy, 0, bExceptRelationNone: true);
        m_bLockAction = true;
        m_dicSpawnDATA.Clear();
        EnableINPUT(false);
        m_vMainChar.OrNull()?.a_isAutoPlay = false;
        KQ_BGObjectCtrl.OnFinishScene();
        LockMainCharCutscene();

        var bFallen = m_vMainChar.OrNull()?.IsDie() == true;
        if (bFallen && a_vResultUI.Exists())
        {
            // The run is over, and must not be called a failure while the last enemies are still falling.
            a_vResultUI.a_bCounterFlag = false;
            m_vMainChar!.a_fRemainRevivalTime += RevivalGrace;
        }

        // On a field the others have won it without him.
        var bWon = (Mode as OneOnOneMode)?.End(bFallen) ?? WinFight(bFallen);
        foreach (var iGroup in vAction != null && bWon && !(bFallen && a_bIsField) ? vAction.a_vGroups : [])
            Array.ForEach(Pick(iGroup), vSpawn => ExecCutscene(vSpawn, vHostPOS));

        return bWon;
    }

    private bool WinFight(bool bFallen)
    {
        DisarmBots();
        if (bFallen)
            RaiseWinner();

        return true;
    }

    // The window's later steps need what the earlier ones have set, so the order stands.
    private void FillOutcome(
        KQ_ResultCtrl vWindow,
        KQ_CharacterDB vHero,
        KQ_StageResult eResult,
        bool bSuccess,
        bool bDieUI
    )
    {
        vWindow.ResetExp(vHero.a_lStageEXP, vHero.a_lBonusEXP);
        vWindow.ResetMerit(0, false);
        vWindow.ResetExpRate(vHero.a_lLevelEXP, vHero.a_lMaxEXP);
        vWindow.ResetLevel(vHero.a_iLevel);
        vWindow.ResetEvent(a_eStageType);
        vWindow.a_bDieUI = bDieUI;
        if (eResult != KQ_StageResult.Pause && vWindow.a_vKeyInputCtrl.Exists())
            KQ_KeyInputCtrl.SetKeyInput(false);

        Mode.ShowOutcome(vWindow, vHero, eResult, bSuccess);
    }
}
