namespace Orvane.Game;

// What the stage does in every frame: whether the player can play right now, pauses, and the back key.
public partial class KQ_PlayUI
{
    /// <summary>
    /// Seconds for which another window, such as a system message, can have the keyboard before the game pauses.
    /// </summary>
    private const float MaxSecondsAway = 2;

    // True if the player was away during the fight. The game then pauses as soon as nothing else prevents it.
    private bool m_bPauseDue;

    private bool InputIsOn => m_vUICamera.OrNull() is not { Enabled: false };

    /// <summary>
    /// Returns true if the main character can fight now. Call it once a frame, because
    /// <see cref="CheckMainCharDeath"/> also shows the death.
    /// </summary>
    public bool CanPlay()
    {
        if (m_vArenaReadyPopupUI.Exists() || IsInterrupted)
            return false;

        var isDead = CheckMainCharDeath();

        // a_bCanPlay is false while a popup, such as a tutorial message, holds the fight.
        return !isDead && a_bCanPlay;
    }

    /// <summary>
    /// True while a result window is open or the input is off. A live raid goes on then, unless the player has paused.
    /// </summary>
    private bool IsInterrupted
    {
        get
        {
            var bGoesOn = Mode is LiveRaidMode && !m_bPaused;
            return !bGoesOn && (a_vResultUI.Exists() || !InputIsOn);
        }
    }

    /// <summary>
    /// Shows or hides the in-game display and the controls. If the player is alone, the stage's clock stops while they
    /// are hidden, so that a cutscene costs no star.
    /// </summary>
    public override void ShowGameUIs(bool bShow)
    {
        if (!m_vGameUIs.Exists() || m_vGameUIs.Active == bShow)
            return;

        if (!a_bUseNET)
            a_vGamePanel.OrNull()?.PauseTimer(!bShow);

        base.ShowGameUIs(bShow);
    }

    /// <summary>Pauses or continues the game, with its clock and controls.</summary>
    /// <param name="bPause">True to pause.</param>
    /// <param name="bRTRReadyOperation">
    /// True for the wait before a live raid, which does not count as a pause of the player.
    /// </param>
    public void SetGamePause(bool bPause, bool bRTRReadyOperation)
    {
        m_bPaused = bPause && !bRTRReadyOperation;
        SetPause(bPause);
        EnableINPUT(!bPause);
        a_vGamePanel.OrNull()?.PauseTimer(bPause);
        m_vNetstick.a_bPaused = bPause;
    }

    /// <summary>
    /// Hides the result window while a reward is shown on the whole screen, in modes that have such rewards.
    /// </summary>
    public override void HideMenu(bool bHide)
    {
        if (!Mode.HidesResultForRewards)
            return;

        m_vResultCtrl = a_vResultUI.OrNull()?.Owner;
        KQ_JoystickCtrl.a_bEnableKeyINPUT = !bHide;
        base.HideMenu(bHide);
    }

    /// <summary>
    /// Called when the service announces a restart of the game. A run that can still be finished goes on, and the game
    /// restarts after it. In a field, or behind a result window, the restart follows after five seconds.
    /// </summary>
    public override void BeginAutoUpdate(KQ_AutoExitType eType)
    {
        if (StageRow == null || m_vAutoUpdateMsgCTRL.Exists())
            return;

        m_vAutoUpdateMsgCTRL = AddPopup<KQ_AutoUpdateMsgCtrl>(KQ_Constant.m_strAutoUpdateMsg);
        if (!m_vAutoUpdateMsgCTRL.Exists())
            return;

        var bCanFinishRun = !a_bIsField && !ShowsOutcome;
        a_eAutoUpdate = bCanFinishRun
            ? KQ_AutoUpdateMsgType.After_Completion_Progress
            : KQ_AutoUpdateMsgType.After_5Sec_ForcedProgress;
        m_vAutoUpdateMsgCTRL.ResetAutoUpdateMsg(eType);
    }

    /// <summary>
    /// Called in every frame to handle the back key: closes the top popup, continues after a pause, or asks to pause.
    /// The key does nothing in the window of a result or a death. Message boxes and windows with a close button handle
    /// it before this.
    /// </summary>
    public override void OnTouchBackButton()
    {
        // Input.Back includes the B button of a gamepad. In the fight, this button uses a skill, so only the pause
        // window reads Input.Back.
        var isPauseWindowOpen = m_bPaused && a_vResultUI.Exists();
        var isPressed = isPauseWindowOpen ? Input.Back : Input.Pause;
        if (!isPressed || !InputIsOn)
            return;

        if (!a_vGamePanel.Exists() || StageRow == null || IsPlunderDecided)
            return;

        if (KQ_TutorialMGR.a_inst.BlocksBackButton(a_bTutorialSTAGE))
            return;

        var hasClosedPopup = CloseTopPopup();
        if (hasClosedPopup)
            return;

        if (isPauseWindowOpen)
            ContinueAfterPause(a_vResultUI!);
        else if (!a_vResultUI.Exists())
            CloseRankingOrPause(a_vGamePanel);
    }

    private void CloseRankingOrPause(KQ_GamePanelCtrl vPanel)
    {
        var hasClosedRanking = CloseRanking();
        if (!hasClosedRanking && a_bCanPlay && !a_vRevivalUI.Exists())
            AskToPause(vPanel);
    }

    private void ContinueAfterPause(KQ_ResultCtrl vPauseWindow)
    {
        if (!a_bCanPlay || Mode.IsOver)
            return;

        // The B button of a gamepad also uses the second skill. It must not do so when play continues.
        Input.Spend("Back");
        m_vNetstick.ResetTouched(KQ_JoyCMD.Skill2);
        vPauseWindow.Resume();
    }

    /// <summary>True if the player has pressed a key or touches the screen.</summary>
    public bool UserInputCheck() => Input.WasAnyPressed || Input.TouchCount > 0;

    /// <summary>Lets the mode deal with players who only stand around.</summary>
    public void UpdateAbusingCheck()
    {
        if (m_vMainChar.Exists())
            Mode.UpdateIdlePlayers();
    }

    /// <summary>True if no cutscene popup exists on the screen.</summary>
    public bool CutscenePopupCheck() =>
        !m_vPopupUIs.OrNull()?.Find<KQ_CutscenePopupCtrl>(alsoInactive: true).Exists() ?? true;

    /// <summary>
    /// Runs the stage: its display, level script, pauses and regular saves. Does nothing while the connection to the
    /// room is lost.
    /// </summary>
    protected override void OnFrame()
    {
        PreventMisclicks();

        // If the stage no longer uses its room, the player need not wait for a connection.
        if (!a_bUseNET)
            CloseNetworkWaitUI();

        if (Mode.IsOver || IsWaitingForRoom)
            return;

        a_vGamePanel.OrNull()?.UpdateUI();

        // The countdown of a revival stops while the player pays for it.
        var isPayingRevival = m_vPaidRevival is { IsDone: false };
        if (!isPayingRevival)
            a_vRevivalUI.OrNull()?.UpdateUI();

        // Fires the triggers that wait for no event. A plunder that has been decided needs its level script no more.
        if (!IsPlunderDecided)
            Level.DoTRIGGER(KQ_TriggerType.none, this);

        base.OnFrame();

        var bCanPlay = CanPlay();
        ClosePauseWindowAfterDeath();
        ShowGameUIs(bCanPlay && !m_bFinished);
        PauseIfDue();

        // Lets the bots in a territory follow the player.
        UpdateToFollow();
        UpdateMissionTimer();
        SaveRegularly();
        SubmitFinishedRun();

        // Checks for players who only stand around.
        UpdateAbusingCheck();
    }

    /// <summary>
    /// Prevents players who press attack keys from clicking the buttons of a window that opens suddenly. After a result
    /// or a pause, they no longer attack.
    /// </summary>
    private void PreventMisclicks()
    {
        var bMayPressAttackKeys = a_vResultUI.OrNull() is null or { OffersRevival: true };
        MisclickGuard.SetFighting(bMayPressAttackKeys);
    }

    /// <summary>
    /// True while the connection to the room is lost. The fight stands still then. After an arena match, the room is
    /// closed, but the stage needs none: the result window can search for the next match.
    /// </summary>
    private bool IsWaitingForRoom => a_bUseNET && !m_bArenaWaitRetry && !IsInRoom;

    protected override void OnAppPause(bool bPaused)
    {
        base.OnAppPause(bPaused);
        if (bPaused)
            PauseSoon();
    }

    protected override void OnMinimise(bool bMinimised)
    {
        base.OnMinimise(bMinimised);
        if (!bMinimised && WaitsForEyes())
            PauseSoon();
    }

    /// <summary>
    /// True if the game should wait for the player to look at it: they are alone in the fight, and the hero does
    /// nothing by themselves. A paused game and a cutscene go on.
    /// </summary>
    private bool WaitsForEyes()
    {
        var bNeedsPlayer = !IsShared && Hero?.a_eAutoType == KQ_AutoPlayType.none;
        var isCutscenePlaying = a_vGamePanel.OrNull()?.a_vCutsceneCtrl.OrNull() is { a_bPlaying: true };
        return bNeedsPlayer && !m_bPaused && !isCutscenePlaying;
    }

    /// <summary>
    /// Closes the pause window if the hero has died behind it, which happens in a room, where the fight goes on. The
    /// window of the death can then open. A pause window through which the player is leaving stays open.
    /// </summary>
    private void ClosePauseWindowAfterDeath()
    {
        if (!m_bPaused || !a_bUseNET || !MainCharIsDead)
            return;

        var isLeaving =
            a_vResultUI.OrNull() is not { a_bDoSaveRES: false, IsClosing: false } || m_vChannelWaitingCTRL.Exists();
        if (!isLeaving)
            RemoveResultWindow();
    }

    /// <summary>
    /// True if the player has been in another window for a while. The arena is not paused for that, because its only
    /// question is whether to give up.
    /// </summary>
    private bool IsLeftAlone =>
        Client.Current.SecondsLeftAlone > MaxSecondsAway && Mode is not ArenaMode && WaitsForEyes();

    /// <summary>Pauses the game now, or as soon as it is possible.</summary>
    private void PauseSoon()
    {
        if (!a_vResultUI.Exists())
            m_bPauseDue = true;

        PauseIfDue();
    }

    /// <summary>
    /// Pauses the game if the player was away, or is away now. The tutorial has no pause, and simply goes on.
    /// </summary>
    private void PauseIfDue()
    {
        var isDue = m_bPauseDue || IsLeftAlone;

        // Pause later if something holds play now, such as a cutscene. If that were frozen by a pause, the back key
        // could never continue the game.
        if (!isDue || !a_bCanPlay)
            return;

        m_bPauseDue = false;

        // Do not pause at all if a window is open, because the game already waits for the player, or if the input is
        // off, because the player could not close the pause window.
        var isInterrupted = a_vResultUI.Exists() || !InputIsOn;
        if (isInterrupted || StageRow == null || a_bTutorialSTAGE)
            return;

        // In the arena, the question from the last time may still be open.
        if (a_vGamePanel.OrNull() is { AsksToGiveUp: false } vPanel)
            AskToPause(vPanel);
    }

    /// <summary>Opens the pause window, or in the arena the question whether to give up.</summary>
    private void AskToPause(KQ_GamePanelCtrl vPanel)
    {
        if (Mode is ArenaMode)
            vPanel.OnClickArenaBackButton();
        else
            vPanel.OpenPopupPause();
    }

    /// <summary>Closes the topmost popup of the stage. Returns false if none is open.</summary>
    private bool CloseTopPopup()
    {
        // The cards of a purchase lie below the popups about channels, and above all others.
        var isChannelPopupOpen = m_vChannelWaitingCTRL.Exists() || m_vChannelCTRL.Exists();
        if (a_vShopResultCTRL.Exists() && !isChannelPopupOpen)
        {
            // This turns the cards. If they are already turned, it closes the popup.
            a_vShopResultCTRL.CheckShowPopup();
            return true;
        }

        Component?[] vPopupsFromTop =
        [
            m_vChannelWaitingCTRL,
            m_vChannelCTRL,
            m_vGuildInfoCTRL,
            m_vGuildTeamInfoPopupCtrl,
            m_vGuildWarStatePopupCtrl,
            m_vPlunderMgrCTRL,
            m_vChallengeLevelPopupCtrl,
            m_vReinforceGainListCtrl,
            m_vRewardInfoCTRL,
            m_vSettingMenuCTRL,
            m_vSettingCTRL,
        ];
        var vTop = Array.Find(vPopupsFromTop, vPopup => vPopup.Exists());
        if (!vTop.Exists())
            return false;

        DestroyUI(vTop.Owner);
        return true;
    }

    /// <summary>
    /// Opens a message box with a single button. The callback runs when the player presses the button or the back key.
    /// </summary>
    internal void ShowMessage(string strKEY, Callback vThen, bool bTimer) =>
        MessageBox(
            KQ_MBType.OneButton,
            Localization.Get(strKEY),
            [m_strOkKEY],
            [
                [vThen],
                [vThen],
            ],
            bTimer
        );
}
