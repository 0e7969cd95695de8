namespace Orvane.Game;

// What the start and the end of a run have in common in all modes.
public partial class KQ_AccountCtrl
{
    // True if the reply to the start of the last run was lost.
    private bool m_bIsReplyToStartLost;

    /// <summary>True if the service has accepted the latest update and the client has applied it.</summary>
    private bool WasAccepted => m_bDBSync && !m_bAPIResultFail;

    /// <summary>True if the account can pay the price of a run.</summary>
    public bool CanPay(KQ_StageData vRow)
    {
        var (eType, lAmount) = vRow.GetPrice();
        return GetResources(eType) >= lAmount;
    }

    /// <summary>
    /// Asks the service to start a run of a stage and to take its price. Forgets everything about the run before.
    /// </summary>
    /// <param name="eSTEP">Web call that starts this kind of run.</param>
    /// <param name="onFinish">Called when the service has accepted the start.</param>
    /// <param name="vOrder">Further arguments of the web call.</param>
    private IEnumerator StartRun(STEP eSTEP, Callback? onFinish, int iStageID, params object?[] vOrder)
    {
        var vHero = GetCharacterDB()!;
        vHero.ForgetRun();
        ForgetUsedBoosts();

        // The service has charged the potions of the last run. If its reply was lost, they are still counted here.
        m_iUsePotionCount = 0;
        yield return APIUpdate(
            eSTEP,
            onFinish,
            [m_strGameDB, Device.Current.Id, m_lSerialNO, vHero.a_lSerialNO, iStageID, .. vOrder]
        );

        // If the reply was lost, the account is out of sync with the service.
        m_bIsReplyToStartLost = !m_bDBSync;
    }

    /// <summary>
    /// Reports the result of a run. If the report fails, the run stays open, and the next way out of the stage reports
    /// it again.
    /// </summary>
    /// <param name="eSTEP">Web call that ends this kind of run.</param>
    /// <param name="onFinish">Called only if the service has received the result.</param>
    /// <param name="vResult">Further arguments of the web call.</param>
    private IEnumerator EndRun(STEP eSTEP, Callback? onFinish, int iStageID, params object?[] vResult)
    {
        var vHero = GetCharacterDB()!;
        if (!vHero.m_bEarningsSubmitted)
        {
            yield return ReloadIfOutdated();

            // The missions follow below, and onFinish is called after them.
            yield return APIUpdate(
                eSTEP,
                onFinish: null,
                [m_strGameDB, Device.Current.Id, m_lSerialNO, vHero.a_lSerialNO, iStageID, .. vResult]
            );
            if (WasAccepted)
                vHero.m_bEarningsSubmitted = true;
        }

        // m_iRevEXP is experience that the service had not got when this run started. It must not count for another
        // run, whose start notes it again.
        ForgetUnsavedExperience(vHero);
        if (vHero.m_bEarningsSubmitted)
            yield return DoAPI_MISSIONS_UPDATE(onFinish);
    }

    /// <summary>Forgets what <see cref="NoteUnsavedExperience"/> has noted.</summary>
    private static void ForgetUnsavedExperience(KQ_CharacterDB vHero) => vHero.m_iRevEXP = 0;

    /// <summary>
    /// Submits the result of a stage, unless that is already under way. Runs on the account, because the screen that
    /// asks for it may be destroyed before the reply arrives.
    /// </summary>
    /// <param name="vIsSubmitting">Returns true while a result of this kind is being submitted.</param>
    /// <param name="vSetSubmitting">Sets that value.</param>
    /// <param name="vWork">Submits the result.</param>
    /// <param name="onFinish">
    /// Called after success and failure, but not if a result is already being submitted, nor if another device has
    /// taken over the account: the player must see that message first.
    /// </param>
    private IEnumerator SubmitUnlessRunning(
        Func<bool> vIsSubmitting,
        Action<bool> vSetSubmitting,
        Func<IEnumerator> vWork,
        Callback? onFinish
    )
    {
        if (!vIsSubmitting())
            yield return Start(Submit());

        IEnumerator Submit()
        {
            vSetSubmitting(true);
            try
            {
                yield return vWork();

                // When another device takes over the account, the value becomes false before the end.
                var isTakenOver = !vIsSubmitting();
                if (!isTakenOver)
                    ExecDelegate(onFinish);
            }
            finally
            {
                vSetSubmitting(false);
            }
        }
    }

    /// <summary>
    /// Loads the account again if a reply was lost before. Otherwise the service would refuse the result of the run,
    /// and the player would lose what they have earned.
    /// </summary>
    internal IEnumerator ReloadIfOutdated()
    {
        if (!m_bDBSync)
            yield return Load(null);
    }
}
