using System.Diagnostics.CodeAnalysis;

namespace Orvane.Game;

// Sends web calls and waits for the player's answers. Updates, loads and saves all use this. See README.md in this
// folder.
public partial class KQ_AccountCtrl
{
    // The call whose reply is being handled. Null while no handler runs.
    private StepCall? m_vHandledCall;

    // The question that the player has to answer before the request can go on, and the screen on which it was asked.
    // The question is null if a handler has asked the player itself.
    private Question? m_vQuestion;
    private KQ_UIBase? m_vQuestionScreen;

    // True if the request has ended because its question disappeared without an answer, and the player could not ignore
    // the failure.
    private bool m_bWasAbandoned;

    // True if a change was sent but no valid reply has arrived. The service may have made the change.
    private bool m_bIsChangeUnconfirmed;

    // Number of requests that wait until another one has ended.
    private int m_iWaiting;

    private static string ConnectError => Localization.Get("text_key_error_connect");

    private static bool IsOffline => KQ_ResMGR.a_inst.a_bOFFLINE;

    /// <summary>Returns true if the service has replied and could process the call.</summary>
    public static bool IsValidReply([NotNullWhen(true)] JsonNode? vRESULT, bool bERROR) =>
        vRESULT != null && !bERROR && KQ_JSONCtrl.GetINT(vRESULT, "result", iDefault: -1) == 0;

    /// <summary>Returns the result code of a call: "Result" in the first row of "table0".</summary>
    /// <param name="iDefault">Returned if the reply has no result code.</param>
    public static int GetResultCode(JsonNode? vRESULT, int iDefault = -1) =>
        KQ_JSONCtrl.GetINT(vRESULT?["table0"]?[0], "Result", iDefault);

    /// <summary>Returns the step of a call that was added with <see cref="AddsCallAttribute"/>.</summary>
    /// <param name="strHandler">The name of the method that handles the reply. Write it with <c>nameof</c>.</param>
    private static STEP StepOf(string strHandler) => StepTable.Rows.Single(vRow => vRow.Handler == strHandler).Step;

    /// <summary>Sends a call at once, even while another request is running. Nothing waits for the reply.</summary>
    /// <param name="strHandler">The name of the method that handles the reply.</param>
    private IEnumerator SendWithoutWaiting(string strHandler, params object?[] vSent) =>
        KQ_APICtrl.ExecAPI(
            StepTable.Find(StepRoute.Direct, StepOf(strHandler))!.Call,
            // The three values are replaced by the reply, the error flag and the error text.
            CreateEventDelegate(this, strHandler, null, false, null),
            [m_strGameDB, m_lSerialNO, .. vSent]
        );

    /// <summary>
    /// Runs an update, a load or a save as soon as no other one is running. It continues even if the screen that waits
    /// for it is destroyed.
    /// </summary>
    /// <param name="onEnd">Runs when other requests can start again. Does not run after an exception.</param>
    /// <param name="vWaitUI">A popup that is hidden while the player has to answer a question of another
    /// request.</param>
    private Coroutine StartWhenFree(IEnumerator vRequest, Action? onEnd = null, SceneObject? vWaitUI = null)
    {
        return Start(RunWhenFree());

        IEnumerator RunWhenFree()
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
            m_bWasAbandoned = false;
            m_bIsChangeUnconfirmed = false;
            try
            {
                yield return vRequest;
            }
            finally
            {
                if (m_bIsChangeUnconfirmed)
                {
                    // The account must be loaded before the next change. Otherwise the player, who sees no result,
                    // might repeat a purchase and pay twice.
                    m_bDBSync = false;
                }

                m_bAPIProcess = false;
            }

            onEnd?.Invoke();
        }
    }

    /// <summary>
    /// Sends the web call of a step, and runs the method that handles its reply. After that, either the next step is
    /// set or the player is being asked whether to retry.
    /// </summary>
    private IEnumerator RunCall(StepRow vRow, object?[] vPARAMs)
    {
        var vCall = new StepCall(vRow);
        yield return Start(Send(vCall, vPARAMs));

        // A handler always sets another step. If it has not, there was an exception in the call or its handler.
        if (!vCall.m_bIsHandled)
            yield return AskAfterException(vCall);
    }

    /// <summary>
    /// Lets the player decide whether to retry a call, because the service may have made the change already.
    /// </summary>
    private IEnumerator AskAfterException(StepCall vCall)
    {
        // The question needs a screen.
        while (!KQ_UIBase.a_vCurrentUI.Exists())
            yield return null;

        // Most handlers ask the player themselves if there is no reply.
        TryToHandle(vCall, () => RunHandlerForError(vCall));
        if (!vCall.m_bIsHandled)
            TryToHandle(vCall, () => OfferRetry(vCall.m_vRow));
    }

    /// <summary>
    /// Sends a call until its reply has been handled. Requests in the background are repeated after a pause, without
    /// asking the player.
    /// </summary>
    private IEnumerator Send(StepCall vCall, object?[] vPARAMs)
    {
        // The handler of this call gets these values, too, after those of the reply.
        vCall.m_vHandlerValues = vCall.m_vRow.HandlerValues(this, vPARAMs);

        // The null, false and null are placeholders for the reply, the error flag and the error text.
        var onReply = CreateEventDelegate(this, nameof(OnStepReply), null, false, null, vCall);
        while (true)
        {
            // OnStepReply sets this to true if the call has failed in the background.
            vCall.m_bMustRepeat = false;
            yield return KQ_APICtrl.ExecAPI(vCall.m_vRow.Call, onReply, vCall.m_vRow.SentValues(this, vPARAMs));
            if (!vCall.m_bMustRepeat)
                break;

            yield return WaitBeforeRepeat();
        }
    }

    /// <summary>Waits some seconds, or until the player begins to wait for the request.</summary>
    private IEnumerator WaitBeforeRepeat()
    {
        var fPause = 0f;
        while (RunsInBackground && fPause < SecondsBetweenRepeats)
        {
            yield return null;
            fPause += Time.UnscaledDelta;
        }
    }

    /// <summary>
    /// Runs the handler of a call, which reads the reply. If there is no valid reply to a request in the background,
    /// lets it be sent again instead.
    /// </summary>
    private void OnStepReply(JsonNode? vRESULT, bool bERROR, string? strERROR, StepCall vCall)
    {
        var bIsValid = IsValidReply(vRESULT, bERROR);
        if (vCall.m_vRow.ChangesAccount)
            NoteWhetherAccountChanged(vCall, bIsValid ? vRESULT : null);

        vCall.m_bMustRepeat = !bIsValid && RunsInBackground;
        if (vCall.m_bMustRepeat)
            return;

        // Another update may have been refused while this one was running, for example because the inventory is full.
        // Forget that failure: only the handler decides whether this update has failed.
        if (vCall.m_vRow.Route == StepRoute.Update)
            m_bAPIResultFail = false;

        TryToHandle(vCall, () => RunHandler(vCall, vRESULT, bERROR, strERROR));
    }

    /// <summary>Remembers whether the service has made the change that a call has asked for.</summary>
    /// <param name="vValidReply">Null if there is no valid reply, so that nobody knows.</param>
    private void NoteWhetherAccountChanged(StepCall vCall, JsonNode? vValidReply)
    {
        m_bIsChangeUnconfirmed = vValidReply == null;
        vCall.m_bApplied = vValidReply != null && IsAccepted(vValidReply);
    }

    /// <summary>Returns true if the service has accepted the call, or any part of a call that has several.</summary>
    private static bool IsAccepted(JsonNode vRESULT) =>
        GetResultCode(vRESULT) == 0
        || vRESULT.Rows("DATA").Any(vPart => IsValidReply(vPart, bERROR: false) && GetResultCode(vPart) == 0);

    /// <summary>Runs the handler as if the service had not replied.</summary>
    private void RunHandlerForError(StepCall vCall)
    {
        if (vCall.m_vHandlerValues != null)
            RunHandler(vCall, vRESULT: null, bERROR: true, strERROR: null);
    }

    private void RunHandler(StepCall vCall, JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        object?[] vValues = [vRESULT, bERROR, strERROR, .. vCall.m_vHandlerValues!];
        ExecDelegate(CreateEventDelegate(this, vCall.m_vRow.Handler, vValues));
    }

    /// <summary>Runs code that handles a reply. The reply counts as handled if that has set another step.</summary>
    private void TryToHandle(StepCall vCall, Action onHandle)
    {
        m_vHandledCall = vCall;
        m_vQuestion = null;
        m_vQuestionScreen = KQ_UIBase.a_vCurrentUI;
        onHandle();
        m_vHandledCall = null;
        vCall.m_bIsHandled = m_eSTEP != vCall.m_vRow.Step;
    }

    /// <summary>Asks the player whether to retry a call, in the way that fits its kind of request.</summary>
    private void OfferRetry(StepRow vRow)
    {
        switch (vRow.Route)
        {
            case StepRoute.Update:
                // The first call contains the number by which the service recognises a repeated update.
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

    /// <summary>Returns the step with which the retry of a failed web call begins.</summary>
    /// <param name="eSTEP">The step that the handler of the failed call wants to repeat.</param>
    private STEP StepToRetry(STEP eSTEP)
    {
        if (m_vHandledCall is not { } vCall)
            return eSTEP;

        // The service has already made the change, so only the account must be loaded again.
        if (vCall.m_bApplied)
            return STEP.API_RELOAD_DATA;

        // An update is always repeated from its beginning.
        if (vCall.m_vRow.Route == StepRoute.Update)
            return STEP.API_BEGIN_UPDATE;

        // Some handlers also serve updates, and ask to begin the update again. A load or a save has no such step, so it
        // repeats the failed call.
        if (eSTEP == STEP.API_BEGIN_UPDATE)
            return vCall.m_vRow.Step;

        return eSTEP;
    }

    /// <summary>
    /// Asks a question with two buttons. The request waits until the player has answered, because the buttons set the
    /// next step.
    /// </summary>
    /// <param name="bClosingMeansSecond">
    /// True if the second button also counts as pressed when the question closes without an answer. False if the player
    /// has to press a button.
    /// </param>
    private void Ask(
        string strMSG,
        string strFirstKEY,
        Callback?[] vFirst,
        string strSecondKEY,
        Callback?[] vSecond,
        bool bClosingMeansSecond
    )
    {
        m_eSTEP = STEP.Wait;
        m_vQuestionScreen = KQ_UIBase.a_vCurrentUI;
        var vBox = m_vQuestionScreen
            .OrNull()
            ?.MessageBox(KQ_MBType.TwoButton, strMSG, [strFirstKEY, strSecondKEY], [vFirst, vSecond]);
        m_vQuestion = new Question(vBox, bClosingMeansSecond ? vSecond : null);
        if (!bClosingMeansSecond)
            KQ_MessageBoxCtrl.RequireAnswer(vBox);
    }

    /// <summary>Asks whether to continue with a step or to quit the game.</summary>
    private void AskOrQuit(string strMSG, string strKEY, STEP eSTEP) =>
        Ask(strMSG, strKEY, [MoveTo(eSTEP)], "text_key_ui_quit", [QuitCallback()], bClosingMeansSecond: false);

    /// <summary>Returns a callback for a button that sets the next step.</summary>
    private Callback? MoveTo(STEP eSTEP) => CreateEventDelegate(this, nameof(ResetSTEP), eSTEP);

    private Callback? QuitCallback() => CreateEventDelegate(KQ_UIBase.a_vCurrentUI, nameof(KQ_UIBase.QuitApplication));

    /// <summary>
    /// True if the player cannot answer any more. Of a question that a handler has asked, only the screen is known.
    /// </summary>
    private bool IsQuestionGone
    {
        get
        {
            var bIsBoxGone = m_vQuestion != null && !m_vQuestion.Box.Exists();
            return bIsBoxGone || !m_vQuestionScreen.Exists();
        }
    }

    /// <summary>
    /// Waits until the player has answered a question. If the question disappears without an answer, for example
    /// because another scene loads, the request ends.
    /// </summary>
    private IEnumerator WaitForAnswer(StepRoute eRoute)
    {
        // The player's answer sets another step.
        var eWaiting = m_eSTEP;
        while (m_eSTEP == eWaiting)
        {
            if (IsQuestionGone)
            {
                EndWithoutAnswer(eRoute);
                break;
            }

            KeepInFront(m_vQuestion?.Box);
            yield return null;
        }

        m_vQuestion = null;
    }

    /// <summary>
    /// Moves the question in front of popups that have opened meanwhile. A request from such a popup would wait for
    /// this one, with the input switched off, and the player could not answer. Other questions may stay in front,
    /// because they work even while the input is off.
    /// </summary>
    private static void KeepInFront(SceneObject? vBox)
    {
        if (!vBox.Exists() || vBox.Parent?.Children is not [.., var vFrontPopup])
            return;

        if (!vFrontPopup.Get<AlwaysTakesInput>().Exists())
            vBox.MoveToFront();
    }

    /// <summary>Ends a request whose question has closed without an answer.</summary>
    private void EndWithoutAnswer(StepRoute eRoute)
    {
        // If the player could have ignored the failure, do what the Ignore button does.
        if (m_vQuestion?.Ignore is { } vIgnore)
        {
            ExecDelegates(vIgnore);
            return;
        }

        m_eSTEP = STEP.Completed;
        m_bAPIResultFail = true;
        m_bWasAbandoned = true;

        // A load or save that has ended in the middle leaves the account incomplete.
        if (eRoute != StepRoute.Update)
            m_bDBSync = false;
    }

    /// <param name="Box">The message box.</param>
    /// <param name="Ignore">Runs if the box closes without an answer. Null if the player has to press a button.</param>
    private sealed record Question(SceneObject? Box, Callback?[]? Ignore);

    /// <summary>A web call that has been sent, and what has become of it.</summary>
    private sealed class StepCall(StepRow vRow)
    {
        public readonly StepRow m_vRow = vRow;

        /// <summary>The arguments of the handler after the reply, the error flag and the error text.</summary>
        public object?[]? m_vHandlerValues;

        /// <summary>True if the service has confirmed that it has changed the account.</summary>
        public bool m_bApplied;

        /// <summary>True if no valid reply has arrived and the same call must be sent again.</summary>
        public bool m_bMustRepeat;

        /// <summary>True if the handler has run and set another step. Otherwise, there was an exception.</summary>
        public bool m_bIsHandled;
    }
}
