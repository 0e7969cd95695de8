namespace Orvane.Game;

// Submitting what the player has earned. Every way out of a stage leads through here: a button, the end of the fight, a
// lost room, an invitation, a restart, and closing the game.
public partial class KQ_PlayUI
{
    // Fields are saved this often during play, and more often while a window shows the earnings.
    private const float SecondsBetweenSaves = 60;
    private const float SecondsBetweenShownSaves = 3;

    // After a defeat, the hero's last attacks may still hit and win the run for this many seconds.
    private const float SecondsOfLastAttacks = 3;

    // Result of a fight that has ended, until the window with the result opens: true for a victory, false for a defeat.
    // Null if no result has to be shown.
    private bool? m_bPendingResult;

    // True after the result window has opened for the end of the fight. The room may play on behind it, but without
    // this player.
    private bool m_bFinished;

    // True while the earnings are submitted because the game closes or restarts.
    private bool m_bQuitting;

    // Seconds since the earnings of a field were saved.
    private float m_fSecondsSinceSave;

    // Seconds since a defeat in which nobody has fought for the player.
    private float m_fSecondsBeaten;

    // Web call that reports a finished run while its result window is still open.
    private Coroutine? m_vReport;

    private bool IsFightDecided => m_bFinished || m_bPendingResult != null;

    /// <summary>
    /// True while the player is busy: they fight, or have only seconds to revive the hero. Nothing may lead them out of
    /// the stage then.
    /// </summary>
    public bool IsFighting
    {
        get
        {
            if (!a_bGameStarted || m_bQuitting)
                return false;

            return a_vResultUI.OrNull() is null or { a_bDieUI: true, IsClosing: false };
        }
    }

    /// <summary>True while a finished run is being reported and the player still looks at its result.</summary>
    public bool IsReporting =>
        m_vReport is { IsDone: false } && !m_bQuitting && a_vResultUI.OrNull() is { IsClosing: false };

    /// <summary>
    /// Sends the service everything that the player has earned in this stage. Players who give up also keep what they
    /// have earned from monsters.
    /// </summary>
    /// <param name="bWon">True if the player has won.</param>
    /// <param name="onFinish">Called when the service has the earnings, or the attempt has failed.</param>
    public IEnumerator SubmitEarnings(bool bWon, Callback? onFinish)
    {
        // Read the earnings now. When they are sent, the player may have left the stage.
        var vCall = CreateSubmitCall(bWon, onFinish);
        return SubmitAfterReport();

        IEnumerator SubmitAfterReport()
        {
            // While the account still reports the run, it would ignore this call, and never call onFinish.
            while (m_vReport is { IsDone: false })
                yield return null;

            yield return vCall;
        }
    }

    /// <summary>
    /// Sends the service the earnings since the last save, and the points that the player has earned as a mercenary.
    /// For stages that are saved during play.
    /// </summary>
    public IEnumerator SaveEarnings(Callback? onFinish)
    {
        var vPanel = a_vGamePanel.OrNull();
        var iSecondsRoundedUp = (int)((vPanel?.a_fTimer ?? 0) + 1);

        // Read the earnings now. When they are sent, the player may have left the stage.
        var vCall = Account.DoAPI_STAGE_RESULT_MISSION(
            KQ_ResMGR.a_inst.a_iCurrentStageID,
            iSecondsRoundedUp,
            vPanel?.GetNotSavedExp() ?? 0,
            vPanel?.GetNotSavedGold() ?? 0,
            onFinish
        );
        return SendPointsThenEarnings();

        // The points come first, because onFinish is called after the earnings. By then, both must be saved.
        IEnumerator SendPointsThenEarnings()
        {
            yield return SetMercenaryPoint(onFinish: null);
            yield return vCall;
        }
    }

    /// <summary>
    /// Submits the earnings when the game is closed or has to restart, without asking the player. Returns null if there
    /// is nothing to submit.
    /// </summary>
    public Coroutine? SubmitBeforeQuit()
    {
        if (!this.Exists() || !a_bGameStarted)
            return null;

        // Runs on the account, because this screen may be destroyed before the reply arrives.
        return Account.Start(SubmitAll());
    }

    /// <summary>
    /// Submits the earnings and the progress of missions before the game closes or restarts. A fight that is already
    /// decided ends first.
    /// </summary>
    private IEnumerator SubmitAll()
    {
        m_bQuitting = true;

        // If a web call has failed, a message asks the player whether to repeat it. Before a restart, they can answer.
        // While the game closes, they can't, so this presses the button.
        if (Client.Current.WantsToQuit)
            Account.PressRetryButton();

        // Opening the result window also pays the reward of a victory.
        yield return ShowPendingResult();
        yield return SubmitEarnings(ShowsOutcome && a_vResultUI!.HasWon, onFinish: null);
        KQ_MissionMGR.a_inst.ProgressMission();
        yield return Account.DoAPI_MISSIONS_UPDATE(onFinish: null);

        // If the player was already leaving the stage, the web calls for that have to end, too.
        while (!Account.IsIdle)
            yield return null;
    }

    /// <summary>
    /// Opens the result window of a fight that has ended. Does nothing if the window has already been opened.
    /// </summary>
    private IEnumerator ShowPendingResult()
    {
        // The result replaces an open window, for example that of a death. The old window exists until the end of the
        // frame.
        if (m_bPendingResult != null && a_vResultUI.Exists())
        {
            CloseResultWindow();
            yield return null;
        }

        // Another call may have shown the result during the wait.
        if (m_bPendingResult is not { } isVictory)
            yield break;

        m_bPendingResult = null;
        StopMainChar();
        ResetResultWindow(bNetworkFail: false, isVictory, bPause: false, bDieUI: false);
        EnableINPUT(true);
    }

    /// <summary>
    /// Reports a run as soon as its result is final and its window is open. The player then keeps what the window
    /// shows, even if the game is closed or crashes.
    /// </summary>
    private void SubmitFinishedRun()
    {
        if (m_vReport != null || m_bQuitting || !Mode.ReportsRunAtEnd)
            return;

        if (a_vResultUI.OrNull() is not { IsClosing: false } vWindow)
            return;

        var isFinal = vWindow.HasWon ? m_bFinished : TryMakeDefeatFinal(vWindow);
        if (isFinal)
            m_vReport = Account.Start(Report(CreateSubmitCall(vWindow.HasWon, onFinish: null)));
    }

    private static IEnumerator Report(IEnumerator vCall)
    {
        // Wait for the next frame: then m_vReport is set, and the account knows that the player may still use the
        // window.
        yield return null;
        yield return vCall;
    }

    /// <summary>
    /// Locks the level script some time after a defeat, so that nothing can win the run any more. Returns false until
    /// then: living companions or the hero's last attacks may still win, and a payment may revive the hero.
    /// </summary>
    private bool TryMakeDefeatFinal(KQ_ResultCtrl vWindow)
    {
        var isBeaten = vWindow.HasFailed && !IsFightDecided && !HasCompanions() && Account.IsIdle;
        m_fSecondsBeaten = isBeaten ? m_fSecondsBeaten + Time.Delta : 0;
        if (m_fSecondsBeaten <= SecondsOfLastAttacks)
            return false;

        m_bLockAction = true;
        return true;
    }

    /// <summary>True if an ally of the main character is alive.</summary>
    private bool HasCompanions() =>
        GetUnitList<KQ_UnitBase>(m_vMainChar, KQ_RelationType.alliance, bCheckAlive: true, iCountMAX: 1) != null;

    /// <summary>
    /// Creates the web call with which the mode submits the earnings. It is sent when the returned coroutine runs.
    /// </summary>
    private IEnumerator CreateSubmitCall(bool bWon, Callback? onFinish)
    {
        if (StageRow is { } vRow && Account.GetCharacterDB() is { } vHero)
            return Mode.SubmitEarnings(vRow, vHero, bWon, onFinish);

        return StageMode.FinishAtOnce(onFinish);
    }

    /// <summary>Ends the fight for the main character. Other players may fight on.</summary>
    private void StopMainChar()
    {
        m_bFinished = true;
        if (m_vMainChar.OrNull() is not { } vHero)
            return;

        vHero.a_isAutoPlay = false;

        // Otherwise the hero would still attack the target that the AI has chosen.
        vHero.ClearAI();
    }

    /// <summary>Creates the web call that reports the result and the earnings of an adventure.</summary>
    internal IEnumerator ReportRun(KQ_StageData vRow, KQ_CharacterDB vHero, bool bWon, Callback? onFinish) =>
        Account.DoAPI_STAGE_RESULT_ITEM(
            bSubjugateType: false,
            bWon,
            vRow.a_iID,
            iRepeatCount: 1,
            (int)((a_vGamePanel.OrNull()?.a_fTimer ?? 0) + 1),
            vHero.a_lStageGold + vHero.a_lBonusGold,
            vHero.a_lStageEXP + vHero.a_lBonusEXP,
            bTutorial: false,
            onFinish
        );

    /// <summary>
    /// Saves the earnings of a field every few seconds while its window is open. The fight may go on behind the window,
    /// which shows only what is saved.
    /// </summary>
    private IEnumerator SaveShownEarnings(KQ_ResultCtrl vWindow)
    {
        while (!vWindow.IsClosing)
        {
            // Wait for the room's reply to an earlier save, such as that of a drop.
            while (a_vGamePanel.OrNull()?.a_dicSavePacket.Count > 0)
                yield return null;

            a_vGamePanel.OrNull()?.SaveGoldAndExp();
            yield return Wait.Seconds(SecondsBetweenShownSaves);
        }
    }

    /// <summary>
    /// Saves the earnings of a field every minute. A field has no end, so a crash would otherwise cost everything that
    /// the player has earned there.
    /// </summary>
    private void SaveRegularly()
    {
        if (!Mode.SavesDuringPlay)
            return;

        m_fSecondsSinceSave += Time.Delta;
        if (m_fSecondsSinceSave < SecondsBetweenSaves)
            return;

        m_fSecondsSinceSave = 0;
        a_vGamePanel.OrNull()?.SaveGoldAndExp();

        // The missions are saved with a web call of the account. Only one of these can run at a time, and none if the
        // account must be loaded again first.
        if (Account.IsIdle && Account.a_bDBSync)
            Start(SaveMissions());

        IEnumerator SaveMissions()
        {
            KQ_MissionMGR.a_inst.ProgressMission();
            yield return SetMercenaryPoint(onFinish: null);
            yield return Account.DoAPI_MISSIONS_UPDATE(onFinish: null);
        }
    }
}
