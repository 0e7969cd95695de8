namespace Orvane.Game;

[OptionalColumns("Result")]
public partial class KQ_AccountCtrl
{
    /// <summary>
    /// Begins to handle the reply to an update or a load. Name the error codes that need a message, and end with
    /// <see cref="StepReply.Apply"/>: <c>Reply(vRESULT, bERROR).OnError(-2, "…").Apply(vReply => …)</c>.
    /// </summary>
    public StepReply Reply(JsonNode? vRESULT, bool bERROR) => new(this, IsValidReply(vRESULT, bERROR) ? vRESULT : null);

    /// <summary>
    /// Does what all reply handlers have in common: it checks the reply and the result code, shows errors, offers to
    /// retry, and sets the next step.
    /// </summary>
    /// <param name="vReply">The reply, or null if it is not valid.</param>
    public sealed class StepReply(KQ_AccountCtrl vAccount, JsonNode? vReply)
    {
        private readonly int m_iCode = GetResultCode(vReply, iDefault: 0);

        // What happens for this error code. Null if the handler has not named it.
        private Action? m_onError;

        private bool m_bTreatedAsSuccess;
        private bool m_bMustSucceed;
        private bool m_bRetriesOtherErrors;

        // Replies to changes must have a result code. Without it, the service may not have made the change.
        private bool m_bLacksResultCode =
            vAccount.m_vHandledCall?.m_vRow.ChangesAccount == true
            && GetResultCode(vReply, int.MinValue) == int.MinValue;

        private bool IsUpdate => vAccount.m_vHandledCall?.m_vRow.Route is null or StepRoute.Update;

        /// <summary>Shows a text if the service has replied with this error code.</summary>
        public StepReply OnError(int iCode, string strKEY) => OnError(iCode, () => ShowMessage(strKEY));

        /// <summary>Shows a text that closes by itself if the service has replied with this error code.</summary>
        public StepReply OnErrorBriefly(int iCode, string strKEY) =>
            OnError(iCode, () => CurrentScreen?.ShowBriefMessage(Localization.Get(strKEY)));

        /// <summary>Runs an action if the service has replied with this error code.</summary>
        public StepReply OnError(int iCode, Action onRefused)
        {
            if (iCode == m_iCode)
                m_onError = onRefused;

            return this;
        }

        /// <summary>Shows no message for any error code, except for those that are named after this.</summary>
        public StepReply SuppressErrors() => m_iCode == 0 ? this : OnError(m_iCode, () => { });

        /// <summary>
        /// Applies the reply also for these result codes. Some of them report a failure that the player has paid for,
        /// such as an upgrade that did not work.
        /// </summary>
        public StepReply TreatAsSuccess(params ReadOnlySpan<int> vCodes)
        {
            if (vCodes.Contains(m_iCode))
                m_bTreatedAsSuccess = true;

            return this;
        }

        /// <summary>
        /// Asks the player whether to retry after an error code that is not named. Otherwise, a message shows it.
        /// </summary>
        public StepReply RetryOnOtherErrors()
        {
            m_bRetriesOtherErrors = true;
            return this;
        }

        /// <summary>Accepts a reply without a result code. Only a few changes have such replies.</summary>
        public StepReply WithoutResultCode()
        {
            m_bLacksResultCode = false;
            return this;
        }

        /// <summary>
        /// Lets the player retry or quit after a failure, but not ignore it. Use it for loads that the game needs.
        /// </summary>
        public StepReply MustSucceed()
        {
            m_bMustSucceed = true;
            return this;
        }

        /// <summary>
        /// Applies the reply or shows the error, and sets the next step. Returns true if it was applied.
        /// </summary>
        /// <param name="apply">
        /// Reads the reply. It can also set the next step, in order to send another call or to offer a retry.
        /// </param>
        /// <param name="onLoaded">Runs after a load that has succeeded. Updates run their callback themselves.</param>
        public bool Apply(Action<JsonNode>? apply = null, Callback? onLoaded = null)
        {
            var eSTEP = vAccount.m_eSTEP;
            var bAccepted = m_onError == null && (m_iCode == 0 || m_bTreatedAsSuccess);
            var bRetriesError = !bAccepted && m_onError == null && m_bRetriesOtherErrors;
            if (vReply == null || m_bLacksResultCode || bRetriesError)
            {
                OfferRetry(eSTEP);
                return false;
            }

            vAccount.m_bAPIResultFail = !bAccepted;
            if (bAccepted)
            {
                vAccount.m_vHandledCall?.m_bApplied = vAccount.m_vHandledCall.m_vRow.ChangesAccount;
                apply?.Invoke(vReply);
            }
            else if (m_onError != null)
            {
                m_onError();
            }
            else
            {
                ShowErrorCode();
            }

            // Unless the code above has set another step, the request ends here.
            if (vAccount.m_eSTEP == eSTEP)
                vAccount.m_eSTEP = IsUpdate && !vAccount.m_bAPIResultFail ? STEP.Next : STEP.Completed;

            var bApplied = !vAccount.m_bAPIResultFail && vAccount.m_eSTEP != STEP.Wait;
            if (bApplied)
                vAccount.ExecDelegate(onLoaded);

            return bApplied;
        }

        private void ShowErrorCode()
        {
            var strText = Localization.Format("text_key_error_refused", m_iCode);
            ShowMessage(strText);
        }

        private void OfferRetry(STEP eSTEP)
        {
            if (IsUpdate)
                vAccount.RetryUPDATE(ConnectError, STEP.API_BEGIN_UPDATE);
            else if (m_bMustSucceed)
                vAccount.RetryLOAD(ConnectError, eSTEP);
            else
                vAccount.RetryLOAD_UI(ConnectError, eSTEP);
        }
    }
}
