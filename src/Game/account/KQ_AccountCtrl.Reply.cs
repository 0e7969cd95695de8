namespace Orvane.Game;

[OptionalColumns("Result")]
public partial class KQ_AccountCtrl
{
    /// <summary>
    /// Begins a reply handler, of an update or a load. Name the refusals, and end with <see cref="StepReply.Apply"/>.
    /// </summary>
    public StepReply Reply(JsonNode? vRESULT, bool bERROR) => new(this, IsValidReply(vRESULT, bERROR) ? vRESULT : null);

    /// <summary>
    /// All that handlers have in common: the envelope, the status code, the failure flag and the next step.
    /// </summary>
    public sealed class StepReply(KQ_AccountCtrl vAccount, JsonNode? vReply)
    {
        private readonly int m_iCode = GetResultCode(vReply, 0);
        private Action? m_onRefused;
        private bool m_bAccepted;
        private bool m_bNeeded;
        private bool m_bRetriesOthers;

        // A change counts as made only when the service says so.
        private bool m_bLacksStatus =
            vAccount.m_vAnswering?.m_vRow.Changes == true && GetResultCode(vReply, int.MinValue) == int.MinValue;

        private bool IsUpdate => vAccount.m_vAnswering?.m_vRow.Route is null or StepRoute.Update;

        /// <summary>This code is a refusal, which a box tells with the text of the key.</summary>
        public StepReply Refuse(int iCode, string strKEY) => Refuse(iCode, () => ShowMessage(strKEY));

        /// <summary>This code is a refusal, to which the handler has an answer of its own.</summary>
        public StepReply Refuse(int iCode, Action onRefused)
        {
            m_onRefused = iCode == m_iCode ? onRefused : m_onRefused;
            return this;
        }

        /// <summary>Any refusal ends the call without a word, but for the codes that are named after this.</summary>
        public StepReply RefuseSilently() => m_iCode == 0 ? this : Refuse(m_iCode, () => { });

        /// <summary>
        /// These codes are applied like 0: a failure that has been paid for, or a status that is no refusal.
        /// </summary>
        public StepReply Accept(params ReadOnlySpan<int> vCodes)
        {
            m_bAccepted |= vCodes.Contains(m_iCode);
            return this;
        }

        /// <summary>
        /// A code that was not named opens the retry box, in place of the box that says only that it was refused.
        /// </summary>
        public StepReply RetryOtherCodes()
        {
            m_bRetriesOthers = true;
            return this;
        }

        /// <summary>For the few changes whose reply has no "Result".</summary>
        public StepReply WithoutStatus()
        {
            m_bLacksStatus = false;
            return this;
        }

        /// <summary>The game can't do without this load: its retry box offers Quit in place of Ignore.</summary>
        public StepReply MustSucceed()
        {
            m_bNeeded = true;
            return this;
        }

        /// <summary>Settles the step; true when the reply was accepted and applied.</summary>
        /// <param name="apply">Reads an accepted reply. If it moves the step, to another call or to a retry box, that
        /// holds.</param>
        /// <param name="onLoaded">The completion of a load, which runs after success. That of an update is run by the
        /// bracket.</param>
        public bool Apply(Action<JsonNode>? apply = null, Callback? onLoaded = null)
        {
            var eSTEP = vAccount.m_eSTEP;
            var bAccepted = m_onRefused == null && (m_iCode == 0 || m_bAccepted);
            if (vReply == null || m_bLacksStatus || (!bAccepted && m_onRefused == null && m_bRetriesOthers))
            {
                OfferRetry(eSTEP);
                return false;
            }

            vAccount.m_bAPIResultFail = !bAccepted;
            if (bAccepted)
            {
                vAccount.m_vAnswering?.m_bApplied = vAccount.m_vAnswering.m_vRow.Changes;
                apply?.Invoke(vReply);
            }
            else
            {
                (m_onRefused ?? TellRefused)();
            }

            if (vAccount.m_eSTEP == eSTEP)
                vAccount.m_eSTEP = IsUpdate && !vAccount.m_bAPIResultFail ? STEP.Next : STEP.Completed;

            var bApplied = !vAccount.m_bAPIResultFail && vAccount.m_eSTEP != STEP.Wait;
            if (bApplied)
                vAccount.ExecDelegate(onLoaded);

            return bApplied;
        }

        private void TellRefused() => ShowMessage(Localization.Format("text_key_error_refused", m_iCode));

        private void OfferRetry(STEP eSTEP)
        {
            if (IsUpdate)
                vAccount.RetryUPDATE(ConnectError, STEP.API_BEGIN_UPDATE);
            else if (m_bNeeded)
                vAccount.RetryLOAD(ConnectError, eSTEP);
            else
                vAccount.RetryLOAD_UI(ConnectError, eSTEP);
        }
    }
}
