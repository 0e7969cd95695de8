namespace Orvane.Game;

// The update bracket, through which every request that changes the account goes.
public partial class KQ_AccountCtrl
{
    public const string m_strWaitUI = "Prefabs/Base/UI/Common/popup_wait";

    private const int HeldByOtherDevice = -2;

    // What a finished step calls on the current screen, if that screen has such an operation.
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

    private const float SecondsBehindFight = 5;

    private long m_lUpdateStamp;

    // The update tells what has been counted, which nobody has asked for.
    private bool m_bCounts;

    /// <summary>
    /// What a fight has counted is sent while it goes on, and takes its controls neither for the wait nor for a
    /// question: that comes when the fight pauses or ends, or when something else waits for its turn. How a run has
    /// ended is reported in the same way behind its window, until the player leaves that.
    /// </summary>
    private bool GivesWayToFight =>
        m_iWaiting == 0
        && KQ_UIBase.a_vCurrentUI is KQ_PlayUI vStage
        && (
            vStage.IsReporting
            || (
                m_bCounts
                && vStage.IsFighting
                && !m_bAPI_STAGE_RESULT
                && !m_bAPI_STAGE_RESULT_MISSION
                && !m_bAPI_PVE_STAGE_RESULT
            )
        );

    /// <summary>Asks the service for one change. <paramref name="onFinish"/> runs only when it was made and applied
    /// here.</summary>
    public virtual IEnumerator APIUpdate(STEP eSTEP, Callback? onFinish, params object?[] vPARAMs)
    {
        if (StepTable.Find(StepRoute.Update, eSTEP) is not { } vRow)
            throw new ArgumentException($"{eSTEP} is no update step.", nameof(eSTEP));

        if (IsFullInventory(eSTEP))
        {
            m_bAPIResultFail = true;
            PopupFullInventory();
            yield break;
        }

        // The player has agreed to load the account again, and need not be asked twice. But until he sees what has come
        // of an order that went unheard, he might give, and pay for, it a second time.
        while (m_vSyncing is { IsDone: false })
        {
            if (!m_bDBSync && vRow.Changes && !IsCount(eSTEP))
            {
                m_bAPIResultFail = true;
                yield break;
            }

            yield return null;
        }

        if (!m_bDBSync && Device.Current.Network.Reachability != Reachability.None)
        {
            m_bAPIResultFail = true;
            PopupSyncAPI();

            // What only reads would leave its view empty, and goes out after the load. A change is the player's own to
            // repeat.
            while (!vRow.Changes && IsSyncing)
                yield return null;
            if (vRow.Changes || !m_bDBSync)
                yield break;
        }

        yield return StartGated(BeginUpdate(eSTEP, vPARAMs), () => FinishUpdate(onFinish));
    }

    public virtual void OnAPI_BEGIN_UPDATE(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        var iResult = IsValidReply(vRESULT, bERROR) && vRESULT.Count > 1 ? GetResultCode(vRESULT) : -1;
        switch (iResult)
        {
            case -1:
                RetryUPDATE(ConnectError, STEP.API_BEGIN_UPDATE);
                break;
            case HeldByOtherDevice:
                m_eSTEP = STEP.API_STEAL_DEVICE_FOR_BU;
                break;
            default:
                var vRow = vRESULT?["table1"]?[0];
                m_lVerFILE = KQ_JSONCtrl.GetLONG(vRow, m_strVerFILE, m_lVerFILE);
                m_lVerAPI = KQ_JSONCtrl.GetLONG(vRow, m_strVerAPI, m_lVerAPI);
                m_eSTEP = STEP.Next;
                break;
        }
    }

    /// <summary>
    /// The completion of item, skill and shop steps: tells the screen that started them, if it is still shown.
    /// </summary>
    public virtual void OnAPIUpdateComplete(STEP eSTEP, Callback? vResponseDelegate = null)
    {
        CountSmithing(eSTEP);
        var bPurchase = eSTEP == STEP.API_SHOP_PURCHASE;
        if (Array.Find(ScreenCompletions, vOne => vOne.Step == eSTEP) is { Name: { } strOperation })
            KQ_UIBase.a_vCurrentUI.OrNull()?.RunIfOffered(strOperation, bPurchase ? [vResponseDelegate] : []);

        if (bPurchase)
        {
            KQ_MissionMGR.a_inst.ProgressMission();
            Start(DoAPI_MISSIONS_UPDATE(null));
        }
    }

    /// <summary>
    /// The place for a local copy of the account. The service keeps the only one, so nothing is written.
    /// </summary>
    public virtual void SaveToFILE(long lNewVersion) { }

    protected virtual IEnumerator BeginUpdate(STEP eSTEP, object?[] vPARAMs)
    {
        // Cleared only under the gate: a request that queues up must not turn the failure of the running one into a
        // success.
        m_bAPIResultFail = false;
        if (IsOffline)
            yield break;

        // The stamp names this request. A retry repeats it, and the service then repeats its answer instead of the
        // change.
        m_lUpdateStamp = Math.Max(GetServerDateNow().Ticks, m_lUpdateStamp + 1);
        m_bCounts = IsCount(eSTEP);
        object?[] vBegin = [m_lUpdateStamp, eSTEP == STEP.API_MISSIONS_UPDATE ? 1 : 0];
        var vWait = new WaitPopup();
        m_eSTEP = STEP.API_BEGIN_UPDATE;
        try
        {
            while (m_eSTEP != STEP.Completed)
            {
                switch (m_eSTEP)
                {
                    case STEP.API_BEGIN_UPDATE:
                        vWait.OpenAfterFight(this);
                        m_bAPIResultFail = false;
                        yield return RunCall(StepTable.Find(StepRoute.Update, m_eSTEP)!, vBegin);
                        break;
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
                    default:
                        vWait.Close();
                        yield return AwaitAnswer(StepRoute.Update);
                        break;
                }
            }
        }
        finally
        {
            m_bCounts = false;
            vWait.Close();
        }
    }

    protected virtual IEnumerator UpdateToAPI(STEP eSTEP, object?[] vPARAMs)
    {
        // A handler may lead on to a second call of the same update, as the missions' does to its commit.
        m_eSTEP = eSTEP;
        while (m_eSTEP != STEP.API_BEGIN_UPDATE && StepTable.Find(StepRoute.Update, m_eSTEP) is { } vRow)
            yield return RunCall(vRow, vPARAMs);

        if (m_eSTEP == STEP.Next)
        {
            SaveToFILE(m_lVerFILE);
            UpdateSTATs();
            m_bAPIResultFail = false;
            m_eSTEP = STEP.Completed;
        }
    }

    private static bool IsCount(STEP eSTEP) => eSTEP is STEP.API_MISSIONS_UPDATE or STEP.API_SAVE_MERCENARY_POINT;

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

    /// <summary>The common wait popup, on whichever screen is current when it is opened.</summary>
    private sealed class WaitPopup
    {
        private KQ_UIBase? m_vScreen;
        private SceneObject? m_vPopup;
        private Coroutine? m_vWatch;

        /// <summary>As soon as the player waits for it.</summary>
        public void OpenAfterFight(KQ_AccountCtrl vAccount)
        {
            m_vWatch?.Stop();
            m_vWatch = vAccount.Start(Watch());

            IEnumerator Watch()
            {
                while (vAccount.GivesWayToFight)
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
            m_vWatch?.Stop();
            m_vScreen.OrNull()?.DestroyUI(m_vPopup);
            m_vPopup = null;
        }
    }
}
