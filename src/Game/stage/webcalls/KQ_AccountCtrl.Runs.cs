namespace Orvane.Game;

// What all starts and all ends of a run have in common.
public partial class KQ_AccountCtrl
{
    private bool m_bMissedStart;

    private delegate ref bool Guard();

    private bool WasAccepted => m_bDBSync && !m_bAPIResultFail;

    public bool CanPay(KQ_StageData vRow) =>
        StageMode.Get(vRow) is var vMode && GetResources(vMode.Price) >= vMode.PriceOf(vRow);

    /// <summary>Asks for a run, in place of the last one and all that it has brought.</summary>
    private IEnumerator StartRun(STEP eSTEP, Callback? onFinish, int iStageID, params object?[] vOrder)
    {
        var vHero = GetCharacterDB()!;
        vHero.ForgetRun();
        ForgetUsedBoosts();

        // An earlier result may have paid for them unheard.
        m_iUsePotionCount = 0;
        yield return APIUpdate(
            eSTEP,
            onFinish,
            [m_strGameDB, Device.Current.Id, m_lSerialNO, vHero.a_lSerialNO, iStageID, .. vOrder]
        );
        m_bMissedStart = !m_bDBSync;
    }

    /// <summary>
    /// Reports how a run has ended, once. One that goes unheard stays open, and is reported by the next way out.
    /// </summary>
    /// <param name="onFinish">Runs only once the service has it.</param>
    private IEnumerator EndRun(STEP eSTEP, Callback? onFinish, int iStageID, params object?[] vResult)
    {
        var vHero = GetCharacterDB()!;
        if (!vHero.m_bEarningsSubmitted)
        {
            yield return ReloadIfOutdated();
            yield return APIUpdate(
                eSTEP,
                null,
                [m_strGameDB, Device.Current.Id, m_lSerialNO, vHero.a_lSerialNO, iStageID, .. vResult]
            );
            vHero.m_bEarningsSubmitted |= WasAccepted;
        }

        vHero.m_iRevEXP = 0;
        if (vHero.m_bEarningsSubmitted)
            yield return DoAPI_MISSIONS_UPDATE(onFinish);
    }

    /// <summary>
    /// Ends a stay, unless that is under way already. It is the account's work, since whoever asks may go with his
    /// scene before the answer comes.
    /// </summary>
    /// <param name="onFinish">Runs however that ended. A takeover lowers the guard: nothing must lead away from its
    /// notice.</param>
    private IEnumerator CloseOnce(Guard vGuard, Func<IEnumerator> vWork, Callback? onFinish)
    {
        if (!vGuard())
            yield return Start(Guarded());

        IEnumerator Guarded()
        {
            vGuard() = true;
            try
            {
                yield return vWork();
                if (vGuard())
                    ExecDelegate(onFinish);
            }
            finally
            {
                vGuard() = false;
            }
        }
    }

    /// <summary>A request that went unanswered during a run must not cost what the run has earned.</summary>
    internal IEnumerator ReloadIfOutdated()
    {
        if (!m_bDBSync)
            yield return Load(null);
    }
}
