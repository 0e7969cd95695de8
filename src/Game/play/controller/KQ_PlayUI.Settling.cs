namespace Orvane.Game;

// Whatever ends a stay in a stage settles it, and all ways lead through here: a door, the end of the fight or of its
// room, a plunder that calls, a restart, and the closed window.
public partial class KQ_PlayUI
{
    private const float SecondsBetweenSaves = 60;
    private const float SecondsBetweenShownSaves = 3;

    // What a fallen hero has set flying may still win the run for him.
    private const float SecondsToTurnTheTide = 3;

    // Of a fight whose end is still on show, before its window opens.
    private bool? m_bVerdict;

    // A room may play on behind the window of its result, but the controls have no more use there.
    private bool m_bDecided;
    private bool m_bSettling;
    private float m_fUnsaved;

    // After a defeat, how long nobody has fought on for him.
    private float m_fAbandoned;

    // A run whose window tells what it has brought is reported behind it.
    private Coroutine? m_vReport;

    private bool IsDecided => m_bDecided || m_bVerdict != null;

    /// <summary>
    /// The player has his hands full: he fights, or has but seconds to rise again, and nothing leads him out.
    /// </summary>
    public bool IsFighting =>
        a_bGameStarted && !m_bSettling && a_vResultUI.OrNull() is null or { a_bDieUI: true, IsClosing: false };

    /// <summary>The run is being reported, and the player still looks at what it has brought.</summary>
    public bool IsReporting =>
        m_vReport is { IsDone: false } && !m_bSettling && a_vResultUI.OrNull() is { IsClosing: false };

    /// <summary>
    /// Hands all that the stay has earned to the service. Whoever has not won has given up, and keeps his gains.
    /// </summary>
    public IEnumerator SubmitEarnings(bool bWon, Callback? onFinish)
    {
        var vCall = HandOver(bWon, onFinish);
        return OnceReported();

        // Asked again meanwhile, the account would not tell this way out when it may go on.
        IEnumerator OnceReported()
        {
            while (m_vReport is { IsDone: false })
                yield return null;

            yield return vCall;
        }
    }

    /// <summary>
    /// The routine that hands the latest earnings to the service, with the mercenary points that are not saved yet.
    /// </summary>
    public IEnumerator SaveEarnings(Callback? onFinish)
    {
        var vPanel = a_vGamePanel.OrNull();
        var vCall = Account.DoAPI_STAGE_RESULT_MISSION(
            KQ_ResMGR.a_inst.a_iCurrentStageID,
            (int)((vPanel?.a_fTimer ?? 0) + 1),
            vPanel?.GetNotSavedExp() ?? 0,
            vPanel?.GetNotSavedGold() ?? 0,
            onFinish
        );
        return Save();

        IEnumerator Save()
        {
            yield return SetMercenaryPoint(null);
            yield return vCall;
        }
    }

    /// <summary>
    /// For an end that asks nobody: the game is closed, or has to start again. None when nothing is left to settle.
    /// </summary>
    public Coroutine? SettleAtOnce()
    {
        // On the account, since the scene may go before the answer comes.
        return this.Exists() && a_bGameStarted ? Account.Start(Settling()) : null;

        IEnumerator Settling()
        {
            m_bSettling = true;
            if (Client.Current.WantsToQuit)
                Account.RetryUnasked();
            if (m_bVerdict != null && a_vResultUI.Exists())
            {
                CloseResultWindow();
                yield return null;
            }

            ShowVerdict();
            yield return SubmitEarnings(ShowsOutcome && a_vResultUI!.HasWon, null);
            KQ_MissionMGR.a_inst.ProgressMission();
            yield return Account.DoAPI_MISSIONS_UPDATE(null);

            // A way out that was taken before has calls of its own.
            while (!Account.IsIdle)
                yield return null;
        }
    }

    /// <summary>Opens the window of a fight that has been decided, once.</summary>
    private void ShowVerdict()
    {
        if (m_bVerdict is not { } bSuccess)
            return;

        m_bVerdict = null;
        Retire();
        ResetResultWindow(bNetworkFail: false, bSuccess, bPause: false, bDieUI: false);
        EnableINPUT(true);
    }

    /// <summary>
    /// What the window shows is the player's, whatever becomes of the game before he leaves it. So a run is reported as
    /// soon as nothing can change it any more.
    /// </summary>
    private void ReportOutcome()
    {
        if (
            m_vReport != null
            || m_bSettling
            || !Mode.ReportsRunAtEnd
            || a_vResultUI.OrNull() is not { IsClosing: false } vWindow
            || !(vWindow.HasWon ? m_bDecided : IsBeaten(vWindow))
        )
        {
            return;
        }

        m_vReport = Account.Start(Report(HandOver(vWindow.HasWon, null)));
    }

    private static IEnumerator Report(IEnumerator vCall)
    {
        // From the next frame on the account sees that it is under way, and takes no control away for it.
        yield return null;
        yield return vCall;
    }

    /// <summary>
    /// His companions may still win the run for him, also one whose revival is being paid. Once it has been lost for
    /// good, nothing does.
    /// </summary>
    private bool IsBeaten(KQ_ResultCtrl vWindow)
    {
        m_fAbandoned =
            vWindow.HasFailed && !IsDecided && !HasCompanions() && Account.IsIdle ? m_fAbandoned + Time.Delta : 0;
        if (m_fAbandoned <= SecondsToTurnTheTide)
            return false;

        return m_bLockAction = true;
    }

    private bool HasCompanions() =>
        GetUnitList<KQ_UnitBase>(m_vMainChar, KQ_RelationType.alliance, bCheckAlive: true, iCountMAX: 1) != null;

    private IEnumerator HandOver(bool bWon, Callback? onFinish) =>
        Row is { } vRow && Account.GetCharacterDB() is { } vHero
            ? Mode.SubmitEarnings(vRow, vHero, bWon, onFinish)
            : StageMode.FinishAtOnce(onFinish);

    /// <summary>The fight may go on around him, but is over for the player's hero.</summary>
    private void Retire()
    {
        m_bDecided = true;
        if (m_vMainChar.OrNull() is not { } vHero)
            return;

        // Whom he has already chosen he would still strike down.
        vHero.a_isAutoPlay = false;
        vHero.ClearAI();
    }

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

    /// <summary>The fight may go on behind the window, which tells only what is stored.</summary>
    private IEnumerator SaveWhatItTells(KQ_ResultCtrl vWindow)
    {
        while (!vWindow.IsClosing)
        {
            // A drop that is still being saved would hold it back.
            while (a_vGamePanel.OrNull()?.a_dicSavePacket.Count > 0)
                yield return null;

            a_vGamePanel.OrNull()?.SendPacket_Reward(KQ_SendResourceType.Resource, 0);
            yield return Wait.Seconds(SecondsBetweenShownSaves);
        }
    }

    /// <summary>A field has no end of its own, and a crash must not cost the whole stay.</summary>
    private void SaveNowAndThen()
    {
        if (!Mode.SavesDuringPlay || (m_fUnsaved += Time.Delta) < SecondsBetweenSaves)
            return;

        m_fUnsaved = 0;
        a_vGamePanel.OrNull()?.SendPacket_Reward(KQ_SendResourceType.Resource, 0);
        if (Account.IsIdle && Account.a_bDBSync)
            Start(SaveCounts());

        IEnumerator SaveCounts()
        {
            KQ_MissionMGR.a_inst.ProgressMission();
            yield return SetMercenaryPoint(null);
            yield return Account.DoAPI_MISSIONS_UPDATE(null);
        }
    }
}
