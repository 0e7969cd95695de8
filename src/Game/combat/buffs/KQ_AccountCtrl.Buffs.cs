namespace Orvane.Game;

// The service keeps the buffs of a hero. Each reply contains all of them and replaces the hero's list.
public partial class KQ_AccountCtrl
{
    /// <summary>Result code of a start if the hero has the buff already.</summary>
    public const int BuffAlreadyHeld = -10;

    /// <summary>Starts a buff of the selected hero.</summary>
    /// <param name="onFinish">Runs after the reply, also if it is an error. It doesn't run for an unknown buff.</param>
    public IEnumerator DoAPI_SAVE_BUFFS(int iBuffID, Callback? onFinish)
    {
        var vBuff = KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, iBuffID);
        var vHero = GetCharDB(m_btSlotIndex);
        if (vBuff == null || vHero == null)
            yield break;

        yield return LoadStepFromAPI(STEP.API_SAVE_BUFFS, null, m_strGameDB, m_lSerialNO, vHero.a_lSerialNO, iBuffID);
        ExecDelegate(onFinish);
    }

    /// <summary>Loads the buffs of the hero. Each scene calls this when it opens.</summary>
    /// <param name="onFinish">Runs only if the buffs have been loaded, or if there is no service.</param>
    public IEnumerator DoAPI_LOAD_BUFFS(SceneObject? vWaitUI, Callback? onFinish)
    {
        // For the service, this call means that the player has seen the run that they have paid. After that, it never
        // pays the price back. So if the reply to the start was lost, the account is loaded first, which pays it back.
        if (m_bIsReplyToStartLost)
            yield return ReloadIfOutdated();

        yield return LoadStepFromAPI(
            STEP.API_LOAD_BUFFS,
            vWaitUI,
            m_strGameDB,
            m_lSerialNO,
            GetCharacterDB()?.a_lSerialNO ?? 0
        );
        if (IsOffline || !m_bAPIResultFail)
            ExecDelegate(onFinish);
    }

    public void OnAPI_SAVE_BUFFS(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .TreatAsSuccess(BuffAlreadyHeld)
            .MustSucceed()
            .Apply(vReply => ReplaceBuffs(vReply["table1"]));

    public void OnAPI_LOAD_BUFFS(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR).MustSucceed().Apply(vReply => ReplaceBuffs(vReply["table0"]));

    private void ReplaceBuffs(JsonNode? vRows)
    {
        m_bAPIResultFail = vRows == null;
        if (vRows == null || GetCharacterDB() is not { } vHero)
            return;

        vHero.a_vBuffCMD.Clean();
        foreach (var vRow in vRows)
            vHero.a_vBuffCMD.AddBuffDB(vRow);
    }
}
