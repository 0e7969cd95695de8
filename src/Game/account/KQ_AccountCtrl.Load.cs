namespace Orvane.Game;

// Loads. The public routines take the gate; what runs inside a load or a save uses the private ones, under the gate
// already held.
public partial class KQ_AccountCtrl
{
    private const float SecondsToHandOver = 1.5f;

    /// <summary>How often the whole account has been loaded.</summary>
    public int a_iLoads { get; private set; }

    /// <summary>
    /// Loads the whole account. Unless a box of it went unanswered, the account is then in sync and the completion
    /// runs.
    /// </summary>
    public virtual IEnumerator Load(Callback? onFinish)
    {
        yield return StartGated(LoadEverything(), () => ExecDelegate(m_bAbandoned ? null : onFinish));
    }

    /// <summary>Sends a load step, and those its handler leads to, until one of them completes.</summary>
    /// <param name="vWaitUI">Shown while a call is out and hidden behind a box; the caller closes it.</param>
    public virtual IEnumerator LoadFromAPI(STEP eSTEP, SceneObject? vWaitUI, params object?[] vPARAMs)
    {
        yield return StartGated(RunLoad(StepRoute.Load, eSTEP, vWaitUI, vPARAMs), vWaitUI: vWaitUI);
    }

    public virtual IEnumerator LoadStepFromAPI(STEP eSTEP, SceneObject? vWaitUI, params object?[] vPARAMs) =>
        LoadFromAPI(eSTEP, vWaitUI, vPARAMs);

    public virtual IEnumerator LoadShopDataFromAPI(SceneObject? vWaitUI)
    {
        yield return StartGated(RunLoad(StepRoute.Direct, STEP.API_LOAD_SHOP, vWaitUI), vWaitUI: vWaitUI);
    }

    /// <summary>Fetches the amounts anew; <paramref name="vDelegate"/> runs whether or not that worked.</summary>
    public IEnumerator DoAPI_LOAD_RESOURCE(Callback? vDelegate)
    {
        yield return APIUpdate(STEP.API_LOAD_RESOURCE, null, m_strGameDB, m_lSerialNO);

        // The service has already granted something. After a failure, the account must be loaded again, or it would be
        // missing here.
        m_bDBSync &= !m_bAPIResultFail;
        ExecDelegate(vDelegate);
    }

    public void OnAPI_LOAD_RESOURCE(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!OnAPI_WWWRESULT_CHECK(vRESULT, bERROR, strERROR, STEP.API_BEGIN_UPDATE))
            return;

        m_bAPIResultFail = vRESULT["table0"] is not { Count: > 0 } vRows || !LoadRESOURCEs(vRows);
        m_eSTEP = STEP.Completed;
    }

    /// <summary>Runs one load step behind the common wait popup; <paramref name="onFinish"/> runs also after
    /// Ignore.</summary>
    private IEnumerator LoadBehindWaitPopup(STEP eSTEP, Callback? onFinish, params object?[] vPARAMs)
    {
        var vScreen = KQ_UIBase.a_vCurrentUI;
        var vWaitUI = vScreen.OrNull()?.BeginWaitUI(m_strWaitUI);
        try
        {
            yield return LoadStepFromAPI(eSTEP, vWaitUI, vPARAMs);
        }
        finally
        {
            vScreen.OrNull()?.DestroyUI(vWaitUI);
        }

        ExecDelegate(onFinish);
    }

    private IEnumerator LoadEverything()
    {
        var (vPlayed, vBefore) = (GetCharDB(m_btSlotIndex), m_bMissedAnswer ? new Holdings(this) : null);
        foreach (var vLoad in LoadsOfTheAccount())
        {
            yield return vLoad;
            if (m_bAbandoned)
                yield break;
        }

        m_bDBSync = true;
        GoOnWith(vPlayed);
        vBefore?.CountGains();
        m_bMissedAnswer = false;
        LoadFromFILE();
        UpdateSTATs();
        a_iLoads++;
    }

    /// <summary>
    /// What the hero has. What is new after a change whose answer was missed counts as if the answer had brought it.
    /// </summary>
    private sealed class Holdings(KQ_AccountCtrl vAccount)
    {
        private readonly long m_lHero = vAccount.GetCharDB(vAccount.m_btSlotIndex)?.a_lSerialNO ?? 0;
        private readonly long m_lGold = vAccount.a_lGold;
        private readonly int[] m_vHalcons = [.. HalconsOf(vAccount)];
        private readonly Dictionary<long, (int Upgrade, KQ_ItemGradeType Grade)> m_dicItems = (
            vAccount.GetCharDB(vAccount.m_btSlotIndex)?.a_vITEMs ?? []
        )
            .DistinctBy(vItem => vItem.a_lGUID)
            .ToDictionary(vItem => vItem.a_lGUID, vItem => (vItem.a_iUpgrade, vItem.a_eGrade));

        public void CountGains()
        {
            if (
                m_lHero == 0
                || vAccount.GetCharDB(vAccount.m_btSlotIndex) is not { } vHero
                || vHero.a_lSerialNO != m_lHero
            )
            {
                return;
            }

            var vMissions = KQ_MissionMGR.a_inst;
            foreach (var vItem in vHero.a_vITEMs)
            {
                if (!m_dicItems.TryGetValue(vItem.a_lGUID, out var vBefore))
                {
                    vMissions.AddMissionValue(vItem);
                    KQ_ShiftItemMGR.a_inst.AddShiftITEM(vItem as KQ_GearItem);
                }
                else if (vItem.a_eGrade > vBefore.Grade)
                {
                    vMissions.AddAdvancedItem(vItem);
                }
                else if (vItem.a_iUpgrade > vBefore.Upgrade)
                {
                    vMissions.AddGrownItem(vItem);
                }
            }

            vMissions.AddLevelReached(vHero);
            if (vHero.GetStageDB(KQ_ResMGR.a_inst.a_iCurrentStageID)?.a_vStageData is { } vStage)
                vMissions.AddStars(vHero, vStage);

            vAccount.ReportEarnings(m_lGold, m_vHalcons);
        }

        private static IEnumerable<int> HalconsOf(KQ_AccountCtrl vAccount) =>
            Enumerable.Range(0, HalconCount).Select(i => vAccount.GetElementalHalcon((KQ_ElementType)i));
    }

    /// <summary>Whoever plays on with a hero keeps him, though the service may have chosen another one.</summary>
    private void GoOnWith(KQ_CharacterDB? vPlayed)
    {
        var iSlot = Array.FindIndex(m_vCHARs, vLoaded =>
            vLoaded is { a_lSerialNO: > 0 } && vLoaded.a_lSerialNO == vPlayed?.a_lSerialNO
        );
        if (iSlot < 0 || iSlot == m_btSlotIndex || CurrentScreen is KQ_LoginUI)
            return;

        m_btSlotIndex = (byte)iSlot;

        // Where heroes are chosen, that waits until the player has chosen or has left.
        if (CurrentScreen is not KQ_CharacterUI)
            WriteDownHero();
    }

    private IEnumerable<IEnumerator> LoadsOfTheAccount()
    {
        yield return RunLoad(StepRoute.Load, STEP.API_LOGIN);
        yield return RunLoad(StepRoute.Direct, STEP.API_LOAD_SHOP);
        yield return RunLoad(StepRoute.Load, STEP.API_LOAD_MAIL);
        yield return RunLoad(StepRoute.Load, STEP.API_LOAD_COSTUME);
        if (GetCharDB(m_btSlotIndex) != null)
            yield return RunLoad(StepRoute.Load, STEP.API_BEFOREHAND_LOAD_FRIEND);

        yield return RunLoad(StepRoute.Load, STEP.API_LOAD_CHAT_GROUP, null, m_strGameDB, m_lSerialNO);
    }

    /// <summary>
    /// Catches up with a change whose reply could not be applied. The request's completion has nothing to show.
    /// </summary>
    private IEnumerator ReloadAfterChange()
    {
        (m_bDBSync, m_bMissedAnswer) = (false, true);
        yield return LoadEverything();
        m_bAPIResultFail = true;
        m_eSTEP = STEP.Completed;
    }

    private IEnumerator RunLoad(StepRoute eRoute, STEP eSTEP, SceneObject? vWaitUI = null, params object?[] vPARAMs)
    {
        if (IsOffline)
            yield break;

        if (StepTable.Find(eRoute, eSTEP) == null)
            throw new ArgumentException($"{eSTEP} is no step of the route {eRoute}.", nameof(eSTEP));

        m_eSTEP = eSTEP;
        while (m_eSTEP != STEP.Completed)
        {
            vWaitUI.OrNull()?.SetActive(m_eSTEP != STEP.Wait);
            var bTakesOver = m_eSTEP == STEP.API_CHANGE_DEVICE;
            yield return StepTable.Find(eRoute, m_eSTEP) is { } vRow ? RunCall(vRow, vPARAMs)
            : m_eSTEP == STEP.API_RELOAD_DATA ? ReloadAfterChange()
            : AwaitAnswer(eRoute);

            // The window that had the account hands in what it has just earned, and the load must bring that too.
            if (bTakesOver && m_eSTEP == STEP.API_LOAD_DATA)
                yield return Wait.UnscaledSeconds(SecondsToHandOver);
        }
    }
}
