namespace Orvane.Game;

// The service keeps a character's buffs; every answer replaces the whole set.
public partial class KQ_AccountCtrl
{
    private const int BuffAlreadyHeld = -10;

    /// <summary>Starts a buff. <paramref name="onFinish"/> runs also after a refusal, but not for a buff without a
    /// row.</summary>
    public IEnumerator DoAPI_SAVE_BUFFS(int iBuffID, Callback? onFinish)
    {
        if (
            KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, iBuffID) == null
            || GetCharDB(m_btSlotIndex) is not { } vCharacter
        )
        {
            yield break;
        }

        yield return LoadStepFromAPI(
            STEP.API_SAVE_BUFFS,
            null,
            m_strGameDB,
            m_lSerialNO,
            vCharacter.a_lSerialNO,
            iBuffID
        );
        ExecDelegate(onFinish);
    }

    /// <summary>
    /// For each scene that opens, by which the service knows that its last start was heard of.
    /// <paramref name="onFinish"/> runs only when the list has come.
    /// </summary>
    public IEnumerator DoAPI_LOAD_BUFFS(SceneObject? vWaitUI, Callback? onFinish)
    {
        if (m_bMissedStart)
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
        Reply(vRESULT, bERROR).Accept(BuffAlreadyHeld).MustSucceed().Apply(vReply => ReplaceBuffs(vReply["table1"]));

    public void OnAPI_LOAD_BUFFS(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR).MustSucceed().Apply(vReply => ReplaceBuffs(vReply["table0"]));

    private void ReplaceBuffs(JsonNode? vRows)
    {
        m_bAPIResultFail = vRows == null;
        if (vRows != null && GetCharacterDB() is { } vCharacter)
        {
            vCharacter.a_vBuffCMD.Clean();
            foreach (var vRow in vRows)
                vCharacter.a_vBuffCMD.AddBuffDB(vRow);
        }
    }
}
