using System.Diagnostics.CodeAnalysis;

namespace Orvane.Game;

// What the update bracket, the load routine and the save chain share: the gate, one call, and the wait for a box.
public partial class KQ_AccountCtrl
{
    // The call whose reply is being read; null outside of a handler.
    private StepCall? m_vAnswering;

    // The box that the run waits for, when the account opened it itself, and the screen that was asked.
    private Question? m_vQuestion;
    private KQ_UIBase? m_vAskedScreen;

    // A box that offered no way to go on has gone unanswered.
    private bool m_bAbandoned;

    // A change went out and no good answer has come: the service may have made it.
    private bool m_bInDoubt;

    // The service has made a change, or may have, and this copy has not taken part in it. The next load will.
    private bool m_bMissedAnswer;

    // Requests that wait for the gate.
    private int m_iWaiting;

    private static string ConnectError => Localization.Get("text_key_error_connect");

    private static bool IsOffline => KQ_ResMGR.a_inst.a_bOFFLINE;

    /// <summary>The reply arrived and the service processed the call.</summary>
    public static bool IsValidReply([NotNullWhen(true)] JsonNode? vRESULT, bool bERROR) =>
        vRESULT != null && !bERROR && KQ_JSONCtrl.GetINT(vRESULT, "result", -1) == 0;

    /// <summary>The call's own status: "Result" of the first row of "table0".</summary>
    public static int GetResultCode(JsonNode? vRESULT, int iDefault = -1) =>
        KQ_JSONCtrl.GetINT(vRESULT?["table0"]?[0], "Result", iDefault);

    /// <summary>
    /// The step whose reply this operation reads, for one that <see cref="AddsCallAttribute"/> has added.
    /// </summary>
    private static STEP StepOf(string strHandler) => StepTable.Rows.Single(vRow => vRow.Handler == strHandler).Step;

    /// <summary>Sends a call of its own beside all others, for which nobody waits.</summary>
    private IEnumerator SendWithoutWaiting(string strHandler, params object?[] vSent) =>
        KQ_APICtrl.ExecAPI(
            StepTable.Find(StepRoute.Direct, StepOf(strHandler))!.Call,
            CreateEventDelegate(this, strHandler, null, false, null),
            [m_strGameDB, m_lSerialNO, .. vSent]
        );

    /// <summary>
    /// Runs <paramref name="vRun"/> once the gate is free and holds the gate meanwhile. The work belongs to the
    /// account, so it goes on when the screen that waits for it is gone.
    /// </summary>
    /// <param name="onEnd">Runs when the gate is free again, unless the run broke down.</param>
    /// <param name="vWaitUI">Is hidden while the holder of the gate asks the player about a failure.</param>
    private Coroutine StartGated(IEnumerator vRun, Action? onEnd = null, SceneObject? vWaitUI = null)
    {
        return Start(Gated());

        IEnumerator Gated()
        {
            m_iWaiting++;
            while (m_bAPIProcess)
            {
                if (m_bAPIResultFail)
                    vWaitUI.OrNull()?.SetActive(false);

                yield return null;
            }

            m_iWaiting--;
            m_bAPIProcess = true;
            m_bAbandoned = false;
            m_bInDoubt = false;
            try
            {
                yield return vRun;
            }
            finally
            {
                // A player who gave the change up for lost would order, and pay for, it a second time.
                m_bDBSync &= !m_bInDoubt;
                m_bMissedAnswer |= m_bInDoubt;
                m_bAPIProcess = false;
            }

            onEnd?.Invoke();
        }
    }

    /// <summary>
    /// Sends one step and has its handler read the reply. When this ends, the step has moved on or a box is open.
    /// </summary>
    private IEnumerator RunCall(StepRow vRow, object?[] vPARAMs)
    {
        var vCall = new StepCall(vRow);
        yield return Start(Send(vCall, vPARAMs));
        if (vCall.m_bSettled)
            yield break;

        // The call or its handler broke down. Sent again unasked, the call might be paid for twice.
        while (!KQ_UIBase.a_vCurrentUI.Exists())
            yield return null;

        Answer(vCall, () => ReportFailedEnvelope(vCall));
        if (!vCall.m_bSettled)
            Answer(vCall, () => OfferRetry(vRow));
    }

    private IEnumerator Send(StepCall vCall, object?[] vPARAMs)
    {
        vCall.m_vBound = vCall.m_vRow.BoundValues(this, vPARAMs);
        var onReply = CreateEventDelegate(this, nameof(OnStepReply), null, false, null, vCall);
        do
        {
            vCall.m_bUnheard = false;
            yield return KQ_APICtrl.ExecAPI(vCall.m_vRow.Call, onReply, vCall.m_vRow.SentValues(this, vPARAMs));
            for (
                float fPause = 0;
                vCall.m_bUnheard && GivesWayToFight && fPause < SecondsBehindFight;
                fPause += Time.UnscaledDelta
            )
            {
                yield return null;
            }
        } while (vCall.m_bUnheard);
    }

    private void OnStepReply(JsonNode? vRESULT, bool bERROR, string? strERROR, StepCall vCall)
    {
        if (vCall.m_vRow.Changes)
        {
            m_bInDoubt = !IsValidReply(vRESULT, bERROR);
            vCall.m_bApplied = IsValidReply(vRESULT, bERROR) && IsAccepted(vRESULT);
        }

        vCall.m_bUnheard = GivesWayToFight && !IsValidReply(vRESULT, bERROR);
        if (vCall.m_bUnheard)
            return;

        if (vCall.m_vRow.Route == StepRoute.Update)
        {
            // Another request may have been refused while this call was out.
            m_bAPIResultFail = false;
        }

        Answer(vCall, () => RunHandler(vCall, vRESULT, bERROR, strERROR));
    }

    private static bool IsAccepted(JsonNode vRESULT) =>
        GetResultCode(vRESULT) == 0
        || vRESULT.Rows("DATA").Any(vPart => IsValidReply(vPart, false) && GetResultCode(vPart) == 0);

    private void ReportFailedEnvelope(StepCall vCall)
    {
        if (vCall.m_vBound != null)
            RunHandler(vCall, null, true, null);
    }

    private void RunHandler(StepCall vCall, JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        ExecDelegate(CreateEventDelegate(this, vCall.m_vRow.Handler, [vRESULT, bERROR, strERROR, .. vCall.m_vBound!]));

    private void Answer(StepCall vCall, Action onAnswer)
    {
        m_vAnswering = vCall;
        m_vQuestion = null;
        m_vAskedScreen = KQ_UIBase.a_vCurrentUI;
        onAnswer();
        m_vAnswering = null;
        vCall.m_bSettled = m_eSTEP != vCall.m_vRow.Step;
    }

    private void OfferRetry(StepRow vRow)
    {
        switch (vRow.Route)
        {
            case StepRoute.Update:
                RetryUPDATE(ConnectError, STEP.API_BEGIN_UPDATE);
                break;
            case StepRoute.Save:
                RetrySAVE(ConnectError, vRow.Step);
                break;
            default:
                RetryLOAD(ConnectError, vRow.Step);
                break;
        }
    }

    /// <summary>The step that the Retry button of a handler really leads to.</summary>
    private STEP StepToRetry(STEP eSTEP) =>
        m_vAnswering switch
        {
            // The service has made the change and only this copy lacks it.
            { m_bApplied: true } => STEP.API_RELOAD_DATA,
            { m_vRow.Route: StepRoute.Update } => STEP.API_BEGIN_UPDATE,

            // A handler that serves the bracket too names its start, which the load routine does not know.
            { m_vRow: var vRow } when eSTEP == STEP.API_BEGIN_UPDATE => vRow.Step,
            _ => eSTEP,
        };

    /// <summary>Holds the run at <see cref="STEP.Wait"/> behind a box with two buttons.</summary>
    /// <param name="bSecondGoesOn">The second button ends the run in good order, so a box that vanishes may count as
    /// pressing it.</param>
    private void Ask(
        string strMSG,
        string strFirstKEY,
        Callback?[] vFirst,
        string strSecondKEY,
        Callback?[] vSecond,
        bool bSecondGoesOn
    )
    {
        m_eSTEP = STEP.Wait;
        m_vAskedScreen = KQ_UIBase.a_vCurrentUI;
        var vBox = m_vAskedScreen
            .OrNull()
            ?.MessageBox(KQ_MBType.TwoButton, strMSG, [strFirstKEY, strSecondKEY], [vFirst, vSecond], false);
        m_vQuestion = new(vBox, bSecondGoesOn ? vSecond : null);
        if (!bSecondGoesOn)
            KQ_MessageBoxCtrl.RequireAnswer(vBox);
    }

    private void AskOrQuit(string strMSG, string strKEY, STEP eSTEP) =>
        Ask(strMSG, strKEY, [MoveTo(eSTEP)], "text_key_ui_quit", [QuitCallback()], bSecondGoesOn: false);

    private Callback? MoveTo(STEP eSTEP) => CreateEventDelegate(this, nameof(ResetSTEP), eSTEP);

    private Callback? QuitCallback() => CreateEventDelegate(KQ_UIBase.a_vCurrentUI, nameof(KQ_UIBase.QuitApplication));

    /// <summary>
    /// Waits until a button moves the step. A box lives on its screen, so when either goes first the run ends as
    /// failed.
    /// </summary>
    private IEnumerator AwaitAnswer(StepRoute eRoute)
    {
        var eWaiting = m_eSTEP;
        while (m_eSTEP == eWaiting)
        {
            if (!m_vAskedScreen.Exists() || (m_vQuestion != null && !m_vQuestion.Box.Exists()))
            {
                GiveUp(eRoute);
                break;
            }

            KeepInReach(m_vQuestion?.Box);
            yield return null;
        }

        m_vQuestion = null;
    }

    /// <summary>
    /// A popup that opens meanwhile must not cover the box: a call from there would wait for this one, with input off.
    /// Other boxes may, since they take input all the same.
    /// </summary>
    private static void KeepInReach(SceneObject? vBox)
    {
        if (vBox.Exists() && vBox.Parent?.Children is [.., var vFront] && !vFront.Get<AlwaysTakesInput>().Exists())
            vBox.MoveToFront();
    }

    private void GiveUp(StepRoute eRoute)
    {
        if (m_vQuestion?.Ignore is { } vIgnore)
        {
            ExecDelegates(vIgnore);
            return;
        }

        m_eSTEP = STEP.Completed;
        m_bAPIResultFail = true;
        m_bAbandoned = true;
        m_bDBSync &= eRoute == StepRoute.Update;
    }

    private sealed record Question(SceneObject? Box, Callback?[]? Ignore);

    private sealed class StepCall(StepRow vRow)
    {
        public readonly StepRow m_vRow = vRow;
        public object?[]? m_vBound;

        /// <summary>The service says that it has changed the account.</summary>
        public bool m_bApplied;

        /// <summary>No good answer has come, and the same request will go out again without a word.</summary>
        public bool m_bUnheard;

        /// <summary>The step has moved away from this call.</summary>
        public bool m_bSettled;
    }
}
