namespace Orvane.Game;

// A stage's frame: whether it can be played right now, and what the back key and a pause do.
public partial class KQ_PlayUI
{
    /// <summary>A notice of the system may take the keys for no longer than this.</summary>
    private const float SecondsOfAMoment = 2;

    // The player was away from a fight, which pauses as soon as nothing else holds play.
    private bool m_bPauseDue;

    private bool InputIsOn => m_vUICamera.OrNull() is not { Enabled: false };

    /// <summary>
    /// Stricter than the pause registry: a window, the input switch and the main character's death count too.
    /// </summary>
    public bool CanPlay()
    {
        if (m_vArenaReadyPopupUI.Exists())
            return false;

        // The room of a live raid plays on behind the window of its result.
        if ((a_vResultUI.Exists() || !InputIsOn) && (Mode is not LiveRaidMode || m_bPaused))
        {
            // A room goes on behind the pause window, which must make way for that of a death, unless it is leading him
            // out already.
            if (
                m_bPaused
                && a_bUseNET
                && a_vResultUI.OrNull() is { a_bDoSaveRES: false, IsClosing: false }
                && MainCharIsDead
                && !m_vChannelWaitingCTRL.Exists()
            )
            {
                RemoveResultWindow();
            }

            return false;
        }

        return !CheckMainCharDeath() && a_bCanPlay;
    }

    /// <summary>
    /// Offline the stage's clock stands while the controls are hidden, so that a cutscene costs no star.
    /// </summary>
    public override void ShowGameUIs(bool bShow)
    {
        if (!m_vGameUIs.Exists() || m_vGameUIs.Active == bShow)
            return;

        if (!a_bUseNET)
            a_vGamePanel.OrNull()?.PauseTimer(!bShow);

        base.ShowGameUIs(bShow);
    }

    /// <param name="bRTRReadyOperation">The wait before a real-time raid, which is no pause of the player's.</param>
    public void SetGamePause(bool bPause, bool bRTRReadyOperation)
    {
        m_bPaused = bPause && !bRTRReadyOperation;
        SetPause(bPause);
        EnableINPUT(!bPause);
        a_vGamePanel.OrNull()?.PauseTimer(bPause);
        m_vNetstick.a_bPaused = bPause;
    }

    public override void HideMenu(bool bHide)
    {
        if (!Mode.HidesResultForRewards)
            return;

        m_vResultCtrl = a_vResultUI.OrNull()?.Owner;
        KQ_JoystickCtrl.a_bEnableKeyINPUT = !bHide;
        base.HideMenu(bHide);
    }

    /// <summary>A run that can still be finished is only told, and the player goes on playing.</summary>
    public override void BeginAutoUpdate(KQ_AutoExitType eType)
    {
        if (Row == null || m_vAutoUpdateMsgCTRL.Exists())
            return;

        m_vAutoUpdateMsgCTRL = AddPopup<KQ_AutoUpdateMsgCtrl>(KQ_Constant.m_strAutoUpdateMsg);
        if (m_vAutoUpdateMsgCTRL.Exists())
        {
            a_eAutoUpdate =
                a_bIsField || (a_vResultUI.Exists() && !m_bPaused)
                    ? KQ_AutoUpdateMsgType.After_5Sec_ForcedProgress
                    : KQ_AutoUpdateMsgType.After_Completion_Progress;
            m_vAutoUpdateMsgCTRL.ResetAutoUpdateMsg(eType);
        }
    }

    /// <summary>Message boxes and windows with a close button have taken the key before it arrives here.</summary>
    public override void OnTouchBackButton()
    {
        var bBack = m_bPaused && a_vResultUI.Exists() ? Input.Back : Input.Pause;
        if (!bBack || !InputIsOn || !a_vGamePanel.Exists() || Row == null || !m_bRealTimePlunderFlag)
            return;

        if (KQ_TutorialMGR.a_inst.BlocksBackButton(a_bTutorialSTAGE) || CloseTopPopup())
            return;

        if (a_vResultUI.Exists())
        {
            if (m_bPaused && a_bCanPlay && !Mode.IsOver)
            {
                Input.Spend("Back");
                a_vResultUI.Resume();
            }
            else if (!m_bPaused)
            {
                a_vResultUI.OnBack();
            }
        }
        else if (!CloseFreeFightResult() && a_bCanPlay && !a_vRevivalUI.Exists())
        {
            AskToPause(a_vGamePanel);
        }
    }

    public bool UserInputCheck() => Input.WasAnyPressed || Input.TouchCount > 0;

    public void UpdateAbusingCheck()
    {
        if (m_vMainChar.Exists())
            Mode.UpdateIdlePlayers();
    }

    public bool CutscenePopupCheck() =>
        !m_vPopupUIs.OrNull()?.Find<KQ_CutscenePopupCtrl>(alsoInactive: true).Exists() ?? true;

    protected override void OnFrame()
    {
        MisclickGuard.SetFighting(Time.Scale > 0 && !ShowsOutcome);

        // A room that the stage has done without since is not waited for.
        if (!a_bUseNET)
            CloseNetworkWaitUI();

        if (Mode.IsOver)
            return;

        if (!m_bArenaWaitRetry && a_bUseNET && !IsInRoom)
            return;

        a_vGamePanel.OrNull()?.UpdateUI();
        if (m_vPaidRevival is not { IsDone: false })
            a_vRevivalUI.OrNull()?.UpdateUI();

        if (m_bRealTimePlunderFlag)
            Level.DoTRIGGER(KQ_TriggerType.none, this);

        base.OnFrame();
        ShowGameUIs(CanPlay() && !m_bDecided);
        PauseIfDue();
        UpdateToFollow();
        UpdateMissionTimer();
        SaveNowAndThen();
        ReportOutcome();
        UpdateAbusingCheck();
    }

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

    // Nobody else is in the fight, and the hero does nothing by himself. A pause holds the fight without stopping its
    // own window.
    private bool WaitsForEyes() =>
        !IsShared
        && Hero?.a_eAutoType == KQ_AutoPlayType.none
        && !m_bPaused
        && a_vGamePanel.OrNull()?.a_vCutsceneCtrl.OrNull() is not { a_bPlaying: true };

    // He finds it paused, unless all that can be asked there is whether he gives up.
    private bool IsLeftAlone =>
        Client.Current.SecondsLeftAlone > SecondsOfAMoment && Mode is not ArenaMode && WaitsForEyes();

    private void PauseSoon()
    {
        m_bPauseDue |= !a_vResultUI.Exists();
        PauseIfDue();
    }

    // A pause would freeze a cutscene, whose hold on play keeps the back key from ever resuming. The tutorial knows
    // none: it just goes on.
    private void PauseIfDue()
    {
        if (!m_bPauseDue && !IsLeftAlone || !a_bCanPlay)
            return;

        // The question that was opened the last time stays open.
        m_bPauseDue = false;
        if (
            !a_vResultUI.Exists()
            && InputIsOn
            && a_vGamePanel.OrNull() is { AsksToGiveUp: false } vPanel
            && Row != null
            && !a_bTutorialSTAGE
        )
        {
            AskToPause(vPanel);
        }
    }

    private void AskToPause(KQ_GamePanelCtrl vPanel)
    {
        if (Mode is not ArenaMode)
            vPanel.OpenPopupPause();
        else
            vPanel.OnClickArenaBackButton();
    }

    private bool CloseTopPopup()
    {
        if (!m_vChannelWaitingCTRL.Exists() && !m_vChannelCTRL.Exists() && a_vShopResultCTRL.Exists())
        {
            a_vShopResultCTRL.CheckShowPopup();
            return true;
        }

        Component?[] vPopups =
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
        var vTop = Array.Find(vPopups, vPopup => vPopup.Exists());
        DestroyUI(vTop.OrNull()?.Owner);
        return vTop.Exists();
    }

    /// <summary>Whoever fights has his hands full: what he is told goes by none of his blows.</summary>
    public override SceneObject? MessageBox(
        KQ_MBType eType,
        string? strMSG,
        string?[]? vKEYs,
        Callback?[]?[]? vDelegates = null,
        bool bTimer = false
    )
    {
        var vBox = base.MessageBox(eType, strMSG, vKEYs, vDelegates, bTimer);
        if (eType == KQ_MBType.OneButton)
            vBox.OrNull()?.Add(new MisclickGuard { IsExpected = true });

        return vBox;
    }

    /// <summary>A box with one way on, which Back takes too.</summary>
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
