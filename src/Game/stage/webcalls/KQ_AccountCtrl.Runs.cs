namespace Orvane.Game;

// What all starts and all ends of a run have in common.
public partial class KQ_AccountCtrl
{
    private bool WasAccepted => m_bDBSync && !m_bAPIResultFail;

    /// <summary>The same start may have been paid for unheard. It is offered again: the service knows, and takes no price twice.</summary>
    /// <param name="iRate">What is chosen, as the start will say it.</param>
    public bool MayBePaid(KQ_StageData vRow, int iRate = 0) => GetCharacterDB()?.m_vUnheardStart is { } vStart
        && (vStart.StageID, vStart.Rate) == (vRow.a_iID, iRate) && GetServerDateNow() < vStart.Until;

    public long PriceOf(KQ_StageData vRow, int iRate = 0) => MayBePaid(vRow, iRate) ? 0 : StageMode.Of(vRow).PriceOf(vRow);

    public bool CanPay(KQ_StageData vRow, int iRate = 0) => GetResources(StageMode.Of(vRow).Price) >= PriceOf(vRow, iRate);

    /// <summary>Asks for a run, in place of the last one and all that it has brought.</summary>
    private IEnumerator StartRun(STEP eSTEP, Callback? onFinish, KQ_CharacterDB vHero, int iStageID, int iRate, params object?[] vOrder)
    {
        vHero.ForgetRun();
        ForgetUsedBoosts();

        // An earlier result may have paid for them unheard.
        m_iUsePotionCount = 0;
        yield return APIUpdate(
            eSTEP, onFinish, [m_strGameDB, Device.Current.Id, m_lSerialNO, vHero.a_lSerialNO, iStageID, .. vOrder]);
        if (WasAccepted)
            vHero.m_vUnheardStart = default;
    }

    /// <summary>Reports how a run has ended, once. One that goes unheard stays open, and is reported by the next way out.</summary>
    private IEnumerator EndRun(STEP eSTEP, KQ_CharacterDB vHero, int iStageID, params object?[] vResult)
    {
        if (vHero.m_bStageSettled)
            yield break;

        yield return CatchUp();
        yield return APIUpdate(eSTEP, null, [m_strGameDB, Device.Current.Id, m_lSerialNO, vHero.a_lSerialNO, iStageID, .. vResult]);
        if (WasAccepted)
            (vHero.m_bStageSettled, vHero.m_vUnheardStart) = (true, default);
    }

    /// <summary>A request that went unanswered during a run must not cost what the run has earned.</summary>
    private IEnumerator CatchUp()
    {
        if (!m_bDBSync)
            yield return Load(null);
    }
}
