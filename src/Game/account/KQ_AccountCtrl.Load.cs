namespace Orvane.Game;

// Loads the account. The public methods wait until no other request is running. Code that runs inside a load or a save
// must use the private methods, because the public ones would wait for that load or save to end.
public partial class KQ_AccountCtrl
{
    private const float SecondsToHandOver = 1.5f;

    /// <summary>Loads the whole account. After that, it is in sync with the service.</summary>
    /// <param name="onFinish">Does not run if the load has failed for good.</param>
    public virtual IEnumerator Load(Callback? onFinish)
    {
        yield return StartWhenFree(LoadEverything(), () => ExecDelegate(m_bWasAbandoned ? null : onFinish));
    }

    /// <summary>
    /// Sends the web call of a step. Its handler can set a further step, whose call is then sent, too.
    /// </summary>
    /// <param name="vWaitUI">
    /// A popup that is shown while the game waits for the service, and hidden while the player has to answer a
    /// question. The caller closes it.
    /// </param>
    public virtual IEnumerator LoadFromAPI(STEP eSTEP, SceneObject? vWaitUI, params object?[] vPARAMs)
    {
        yield return StartWhenFree(RunLoad(StepRoute.Load, eSTEP, vWaitUI, vPARAMs), vWaitUI: vWaitUI);
    }

    public virtual IEnumerator LoadStepFromAPI(STEP eSTEP, SceneObject? vWaitUI, params object?[] vPARAMs) =>
        LoadFromAPI(eSTEP, vWaitUI, vPARAMs);

    public virtual IEnumerator LoadShopDataFromAPI(SceneObject? vWaitUI)
    {
        yield return StartWhenFree(RunLoad(StepRoute.Direct, STEP.API_LOAD_SHOP, vWaitUI), vWaitUI: vWaitUI);
    }

    /// <summary>
    /// Loads the amounts of all resources, because the service has paid something. <paramref name="vDelegate"/> also
    /// runs after a failure.
    /// </summary>
    public IEnumerator DoAPI_LOAD_RESOURCE(Callback? vDelegate)
    {
        yield return APIUpdate(STEP.API_LOAD_RESOURCE, onFinish: null, m_strGameDB, m_lSerialNO);

        // After a failure, the account lacks what the service has paid, so it must be loaded again.
        if (m_bAPIResultFail)
            m_bDBSync = false;

        ExecDelegate(vDelegate);
    }

    public void OnAPI_LOAD_RESOURCE(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!CheckUpdate(vRESULT, bERROR))
            return;

        var bLoaded = vRESULT["table0"] is { Count: > 0 } vRows && LoadRESOURCEs(vRows);
        m_bAPIResultFail = !bLoaded;
        m_eSTEP = STEP.Completed;
    }

    /// <summary>
    /// Runs a load step while the wait popup covers the screen. <paramref name="onFinish"/> also runs if the load has
    /// failed and the player has left the question whether to retry without an answer.
    /// </summary>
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

    /// <summary>Loads the whole account. Ends early if the player has left a question without an answer.</summary>
    private IEnumerator LoadEverything()
    {
        foreach (var vLoad in GetLoadsOfAccount())
        {
            yield return vLoad;
            if (m_bWasAbandoned)
                yield break;
        }

        // The account is the same as that of the service again, so changes are possible.
        m_bDBSync = true;

        // A file on this computer can replace parts of the account. Normally there is none.
        LoadFromFILE();
        UpdateSTATs();
    }

    /// <summary>
    /// Returns the loads that make up the whole account, in order. Each begins when the one before has ended.
    /// </summary>
    private IEnumerable<IEnumerator> GetLoadsOfAccount()
    {
        yield return RunLoad(StepRoute.Load, STEP.API_LOGIN);
        yield return RunLoad(StepRoute.Direct, STEP.API_LOAD_SHOP);
        yield return RunLoad(StepRoute.Load, STEP.API_LOAD_MAIL);
        yield return RunLoad(StepRoute.Load, STEP.API_LOAD_COSTUME);
        if (GetCharDB(m_btSlotIndex) != null)
            yield return RunLoad(StepRoute.Load, STEP.API_BEFOREHAND_LOAD_FRIEND);

        yield return RunLoad(StepRoute.Load, STEP.API_LOAD_CHAT_GROUP, vWaitUI: null, m_strGameDB, m_lSerialNO);
    }

    /// <summary>
    /// Loads the account after the service has made a change whose reply could not be used. The request then counts as
    /// failed, because its screen has no result to show.
    /// </summary>
    private IEnumerator ReloadAfterChange()
    {
        m_bDBSync = false;
        yield return LoadEverything();
        m_bAPIResultFail = true;
        m_eSTEP = STEP.Completed;
        KQ_ResMGR.a_inst.ReopenMenu();
    }

    /// <summary>Runs a step, and all further steps that its handler sets, until one sets "Completed".</summary>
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
            var bTakesOverAccount = m_eSTEP == STEP.API_CHANGE_DEVICE;
            yield return RunLoadStep(eRoute, vPARAMs);

            // Another device was playing the account, and is now sending what the player has earned there. Wait for
            // that, so that the load includes it.
            if (bTakesOverAccount && m_eSTEP == STEP.API_LOAD_DATA)
                yield return Wait.UnscaledSeconds(SecondsToHandOver);
        }
    }

    private IEnumerator RunLoadStep(StepRoute eRoute, object?[] vPARAMs)
    {
        if (StepTable.Find(eRoute, m_eSTEP) is { } vRow)
            return RunCall(vRow, vPARAMs);

        return m_eSTEP == STEP.API_RELOAD_DATA ? ReloadAfterChange() : WaitForAnswer(eRoute);
    }
}
