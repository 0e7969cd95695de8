namespace Orvane.Game;

// Updates: requests that change the account. Each begins with the call "kq_begin_update", which checks that no other
// device is playing the account and numbers the update. Then the call of the feature is sent.
public partial class KQ_AccountCtrl
{
    public const string m_strWaitUI = "Prefabs/Base/UI/Common/popup_wait";

    public const int HeldByOtherDevice = -2;

    // The method that is called on the current screen when a step has succeeded, if the screen has it.
    private static readonly (STEP Step, string Name)[] ScreenCompletions =
    [
        (STEP.API_ITEM_GROW, nameof(KQ_InventoryUI.OnAPI_ITEM_GROW_COMPLETE)),
        (STEP.API_ITEM_MIX, nameof(KQ_InventoryUI.OnAPI_ITEM_MIX_COMPLETE)),
        (STEP.API_ITEM_RATE_MIX, nameof(KQ_InventoryUI.OnAPI_ITEM_MIX_COMPLETE)),
        (STEP.API_ITEM_ADVANCE, nameof(KQ_InventoryUI.OnAPI_ITEM_ADVANCE_COMPLETE)),
        (STEP.API_ITEM_TRANS, nameof(KQ_InventoryUI.OnAPI_ITEM_TRANS_COMPLETE)),
        (STEP.API_ITEM_SELL, nameof(KQ_InventoryUI.OnAPI_ITEM_SELL_COMPLETE)),
        (STEP.API_ITEM_EQUIP, nameof(KQ_InventoryUI.OnAPI_ITEM_EQUIP_COMPLETE)),
        (STEP.API_ITEM_EQUIP_AUTO, nameof(KQ_InventoryUI.OnAPI_ITEM_EQUIP_COMPLETE)),
        (STEP.API_SKILL_EQUIP, nameof(KQ_SkillUI.OnAPI_SKILL_EQUIP_COMPLETE)),
        (STEP.API_SKILL_LEARN, nameof(KQ_SkillUI.OnAPI_SKILL_LEARN_COMPLETE)),
        (STEP.API_SKILL_STATUP, nameof(KQ_SkillUI.OnAPI_SKILL_STATUP_COMPLETE)),
        (STEP.API_SHOP_PURCHASE, nameof(KQ_ShopUI.OnAPI_SHOP_PURCHASE_COMPLETE)),
    ];

    // Pause before a request in the background is repeated.
    private const float SecondsBetweenRepeats = 5;

    // The number of the last update.
    private long m_lUpdateStamp;

    // True if the current update may run in the background during a fight. See IsOnlyReport.
    private bool m_bIsOnlyReport;

    /// <summary>
    /// True while the player should not notice the current update: no popup makes them wait, and failures are repeated
    /// without asking. That is so while a fight reports what missions have counted, and while the result window reports
    /// how the stage has ended. It ends when another request has to wait, or when the player pauses the fight or
    /// leaves.
    /// </summary>
    private bool RunsInBackground
    {
        get
        {
            if (m_iWaiting > 0 || KQ_UIBase.a_vCurrentUI is not KQ_PlayUI vStage)
                return false;

            if (vStage.IsReporting)
                return true;

            var bStageIsEnding = m_bAPI_STAGE_RESULT || m_bAPI_STAGE_RESULT_MISSION || m_bAPI_PVE_STAGE_RESULT;
            return m_bIsOnlyReport && vStage.IsFighting && !bStageIsEnding;
        }
    }

    /// <summary>
    /// Asks the service to change the account. If that fails, <see cref="m_bAPIResultFail"/> is true at the end.
    /// </summary>
    /// <param name="onFinish">Runs only if the service has accepted the update and the reply was applied.</param>
    /// <param name="vPARAMs">The values of the web call. See <see cref="StepTable"/>.</param>
    public virtual IEnumerator APIUpdate(STEP eSTEP, Callback? onFinish, params object?[] vPARAMs)
    {
        if (StepTable.Find(StepRoute.Update, eSTEP) == null)
            throw new ArgumentException($"{eSTEP} is no update step.", nameof(eSTEP));

        if (IsFullInventory(eSTEP))
        {
            m_bAPIResultFail = true;
            PopupFullInventory();
            yield break;
        }

        // If the result of an earlier change is unknown, the player may be repeating a purchase that has succeeded. So
        // offer to load the account instead of sending this update.
        var bMayBeOutdated = !m_bDBSync;

        // Without a network, the account cannot be loaded. Then the update fails, and the player can retry it.
        var bHasNetwork = Device.Current.Network.Reachability != Reachability.None;
        if (bMayBeOutdated && bHasNetwork)
        {
            m_bAPIResultFail = true;
            PopupSyncAPI();
            yield break;
        }

        yield return StartWhenFree(BeginUpdate(eSTEP, vPARAMs), onEnd: () => FinishUpdate(onFinish));
    }

    /// <summary>
    /// Handles the reply to the first call of each update. The update continues, unless another device has taken the
    /// account over.
    /// </summary>
    public virtual void OnAPI_BEGIN_UPDATE(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        const int Failed = -1;

        var bIsValid = IsValidReply(vRESULT, bERROR) && vRESULT.Count > 1;
        switch (bIsValid ? GetResultCode(vRESULT) : Failed)
        {
            case Failed:
                RetryUPDATE(ConnectError, STEP.API_BEGIN_UPDATE);
                break;
            case HeldByOtherDevice:
                // In spite of its name, this step ends the update. It does not take the account back.
                m_eSTEP = STEP.API_STEAL_DEVICE_FOR_BU;
                break;
            default:
                // All other codes mean that the update may continue.
                var vRow = vRESULT?["table1"]?[0];
                m_lVerFILE = KQ_JSONCtrl.GetLONG(vRow, m_strVerFILE, m_lVerFILE);
                m_lVerAPI = KQ_JSONCtrl.GetLONG(vRow, m_strVerAPI, m_lVerAPI);
                m_eSTEP = STEP.Next;
                break;
        }
    }

    /// <summary>
    /// Runs after updates of items, skills and the shop. Calls the method of the screen that shows the result, if that
    /// screen is still open.
    /// </summary>
    /// <param name="vResponseDelegate">Passed on to the shop after a purchase.</param>
    public virtual void OnAPIUpdateComplete(STEP eSTEP, Callback? vResponseDelegate = null)
    {
        CountSmithing(eSTEP);
        var bPurchase = eSTEP == STEP.API_SHOP_PURCHASE;
        var strMethod = Array.Find(ScreenCompletions, vCompletion => vCompletion.Step == eSTEP).Name;
        if (strMethod != null)
            KQ_UIBase.a_vCurrentUI.OrNull()?.RunIfAvailable(strMethod, bPurchase ? [vResponseDelegate] : []);

        if (bPurchase)
            Start(SendProgress());
    }

    /// <summary>Does nothing: only the service stores the account, and there is no copy on this device.</summary>
    public virtual void SaveToFILE(long lNewVersion) { }

    /// <summary>
    /// Runs an update from its first call to its end, with all retries. Shows the wait popup, but hides it while the
    /// player has to answer a question.
    /// </summary>
    protected virtual IEnumerator BeginUpdate(STEP eSTEP, object?[] vPARAMs)
    {
        // Forget a failure of an earlier request. Without the service, each update ends here as a success.
        m_bAPIResultFail = false;
        if (IsOffline)
            yield break;

        var vBeginPARAMs = CreateBeginValues(eSTEP);
        m_bIsOnlyReport = IsOnlyReport(eSTEP);
        var vWait = new WaitPopup();
        m_eSTEP = STEP.API_BEGIN_UPDATE;
        try
        {
            while (m_eSTEP != STEP.Completed)
                yield return RunCurrentStep(eSTEP, vPARAMs, vBeginPARAMs, vWait);
        }
        finally
        {
            m_bIsOnlyReport = false;
            vWait.Close();
        }
    }

    /// <summary>Runs the current step of an update, which sets the next one.</summary>
    /// <param name="eSTEP">The step of the web call that makes the change. <paramref name="vPARAMs"/> has its
    /// values.</param>
    /// <param name="vBeginPARAMs">The values of the call that begins the update.</param>
    private IEnumerator RunCurrentStep(STEP eSTEP, object?[] vPARAMs, object?[] vBeginPARAMs, WaitPopup vWait)
    {
        switch (m_eSTEP)
        {
            case STEP.API_BEGIN_UPDATE:
                // Reports of what missions have counted run in the background, so that no fight is interrupted.
                vWait.OpenWhenInForeground(this);

                // This may be a retry. Then the failure before it does not count any more.
                m_bAPIResultFail = false;
                yield return RunCall(StepTable.Find(StepRoute.Update, m_eSTEP)!, vBeginPARAMs);
                break;

            // The service has allowed the update, so now the call of the feature follows.
            case STEP.Next:
                yield return UpdateToAPI(eSTEP, vPARAMs);
                break;
            case STEP.API_STEAL_DEVICE_FOR_BU:
                EndAsTakenOver();
                break;
            case STEP.API_RELOAD_DATA:
                vWait.Open();
                yield return ReloadAfterChange();
                break;

            // The player has been asked what to do. The answer sets the next step.
            default:
                vWait.Close();
                yield return WaitForAnswer(StepRoute.Update);
                break;
        }
    }

    /// <summary>
    /// Returns the values of the call that begins the update. They contain a new number for the update. A retry sends
    /// the same number again. If the service has made the change already, it then only repeats its reply.
    /// </summary>
    private object?[] CreateBeginValues(STEP eSTEP)
    {
        var bIsForMissions = eSTEP == STEP.API_MISSIONS_UPDATE;
        m_lUpdateStamp = Math.Max(GetServerDateNow().Ticks, m_lUpdateStamp + 1);
        return [m_lUpdateStamp, bIsForMissions ? 1 : 0];
    }

    /// <summary>Sends the web call that makes the change, after an earlier call has begun the update.</summary>
    protected virtual IEnumerator UpdateToAPI(STEP eSTEP, object?[] vPARAMs)
    {
        // The handler of each reply sets the next step, which can be another call: missions need a second one to commit
        // their changes.
        m_eSTEP = eSTEP;
        while (FindCallOf(m_eSTEP) is { } vRow)
            yield return RunCall(vRow, vPARAMs);

        // No other call follows. The handler of the last one sets this step if the service has made the change.
        var bHasSucceeded = m_eSTEP == STEP.Next;
        if (!bHasSucceeded)
            yield break;

        SaveToFILE(m_lVerFILE);
        UpdateSTATs();
        m_bAPIResultFail = false;
        m_eSTEP = STEP.Completed;
    }

    /// <summary>
    /// Returns the web call of a step, or null if the step has none. Also returns null if the whole update begins again
    /// after a failure.
    /// </summary>
    private static StepRow? FindCallOf(STEP eSTEP) =>
        eSTEP == STEP.API_BEGIN_UPDATE ? null : StepTable.Find(StepRoute.Update, eSTEP);

    /// <summary>
    /// Returns true if the update only reports what missions or mercenaries have counted. It is sent in the background,
    /// so that it doesn't interrupt a fight.
    /// </summary>
    private static bool IsOnlyReport(STEP eSTEP) => eSTEP is STEP.API_MISSIONS_UPDATE or STEP.API_SAVE_MERCENARY_POINT;

    /// <summary>Ends the update, because another device has taken the account over.</summary>
    private void EndAsTakenOver()
    {
        m_bAPI_STAGE_RESULT_MISSION = false;
        m_bAPI_PVE_STAGE_RESULT = false;
        m_bAPI_STAGE_RESULT = false;
        m_bAPIResultFail = true;
        m_eSTEP = STEP.Completed;
        KQ_UIBase.a_vCurrentUI.OrNull()?.DoLoginErrorMSG();
    }

    private void FinishUpdate(Callback? onFinish)
    {
        if (m_bDBSync && !m_bAPIResultFail)
            ExecDelegate(onFinish);
    }

    /// <summary>Opens and closes the wait popup of an update.</summary>
    private sealed class WaitPopup
    {
        // The screen on which the popup is open. Another one may be current when it closes.
        private KQ_UIBase? m_vScreen;

        private SceneObject? m_vPopup;
        private Coroutine? m_vOpening;

        /// <summary>Opens the popup as soon as the update no longer runs in the background.</summary>
        public void OpenWhenInForeground(KQ_AccountCtrl vAccount)
        {
            m_vOpening?.Stop();
            m_vOpening = vAccount.Start(OpenLater());

            IEnumerator OpenLater()
            {
                while (vAccount.RunsInBackground)
                    yield return null;

                Open();
            }
        }

        public void Open()
        {
            if (!m_vPopup.Exists())
            {
                m_vScreen = KQ_UIBase.a_vCurrentUI;
                m_vPopup = m_vScreen.OrNull()?.BeginWaitUI(m_strWaitUI);
            }
        }

        public void Close()
        {
            m_vOpening?.Stop();
            m_vScreen.OrNull()?.DestroyUI(m_vPopup);
            m_vPopup = null;
        }
    }
}
