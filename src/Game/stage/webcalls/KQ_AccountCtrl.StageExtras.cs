namespace Orvane.Game;

// Paying a revival, and claiming the extra reward that a stage gives once.
public partial class KQ_AccountCtrl
{
    /// <summary>Error code of the service if the player has too little odin for a revival.</summary>
    public const int NotEnoughOdinForRevival = -18;

    // Latest payment for a revival whose reply was lost: the hero, how often they had been revived before, and the odin
    // that is left if the service has taken the price.
    private (KQ_CharacterCtrl? Hero, int RevivalCount, long OdinLeft) m_vUnconfirmedRevival;

    /// <summary>
    /// Pays the revival of the main character. The reply revives the hero. If it is lost, the balance shows after the
    /// next load whether the price was taken.
    /// </summary>
    public IEnumerator DoAPI_CHARACTER_REVIVAL(int iStageID)
    {
        var vStage = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, iStageID);
        return PayRevival(
            Stage.OrNull()?.a_vMainChar.OrNull(),
            vStage?.a_iRevivalCost ?? 0,
            ReviveHero,
            APIUpdate(STEP.API_CHARACTER_REVIVAL, onFinish: null, m_strGameDB, Device.Current.Id, m_lSerialNO, iStageID)
        );
    }

    /// <summary>Called when the service has replied to the payment of a revival.</summary>
    public void OnAPI_CHARACTER_REVIVAL(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .OnErrorBriefly(NotEnoughOdinForRevival, "text_key_error_odin_shortage")
            .TreatAsSuccess(Math.Max(0, GetResultCode(vRESULT)))
            .RetryOnOtherErrors()
            .Apply(ReadPaidRevival);

    /// <summary>Claims the extra reward of a stage.</summary>
    /// <param name="iStageID">The stage.</param>
    /// <param name="onFinish">Called only if the service has paid the reward.</param>
    public IEnumerator DoAPI_GET_ADDITIONAL_REWARDS(int iStageID, Callback? onFinish)
    {
        yield return LoadBehindWaitPopup(
            STEP.API_GET_ADDITIONAL_REWARDS,
            onFinish: null,
            m_lSerialNO,
            GetCharacterDB()?.a_lSerialNO ?? 0,
            iStageID
        );

        // The reward can count for missions. If nobody waits for the end, the next report of the missions includes it.
        var isAwaited = onFinish != null;
        if (isAwaited && !m_bAPIResultFail)
        {
            KQ_MissionMGR.a_inst.ProgressMission();
            yield return DoAPI_MISSIONS_UPDATE(onFinish);
        }
    }

    /// <summary>Called when the service has replied to the claim of an extra reward.</summary>
    public void OnAPI_GET_ADDITIONAL_REWARDS(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        // If the player ignores the question whether to try again, the claim has failed. A valid reply clears this.
        m_bAPIResultFail = true;
        Reply(vRESULT, bERROR).RetryOnOtherErrors().Apply(ReadExtraReward);
    }

    /// <summary>Updates the hero's record of the stage that a row names.</summary>
    public virtual void UpdateStageRewardsRecevieState(JsonNode? vRow) => FindRecord(vRow)?.FromJSON(vRow);

    /// <summary>
    /// Takes the price of a revival from the account, and revives the hero. The price is taken even if the player has
    /// left the stage meanwhile.
    /// </summary>
    private void ReadPaidRevival(JsonNode vReply)
    {
        if (vReply["table1"]?[0] is not { Count: > 0 })
            return;

        OnAPI_RESOURCE_UPDATE(vReply["table1"]);
        ReviveHero();
    }

    /// <summary>
    /// True if the service has taken the price for the current death of a hero, but its reply was lost. The balance
    /// that was loaded since then shows it.
    /// </summary>
    public bool HasPaidRevival(KQ_CharacterCtrl? vFallen) =>
        m_bDBSync && m_vUnconfirmedRevival == (vFallen, vFallen?.a_iRevival, a_lOdin);

    /// <summary>
    /// Pays a revival, but never twice for the same death: if the service has taken the price and its reply was lost,
    /// the next call revives the hero at once.
    /// </summary>
    /// <param name="vFallen">The dead hero.</param>
    /// <param name="lPrice">Price in odin.</param>
    /// <param name="onPaidBefore">Revives the hero without another payment.</param>
    /// <param name="vCall">Web call that pays.</param>
    private IEnumerator PayRevival(KQ_CharacterCtrl? vFallen, long lPrice, Action onPaidBefore, IEnumerator vCall)
    {
        if (HasPaidRevival(vFallen))
        {
            onPaidBefore();
            yield break;
        }

        // If the reply gets lost, HasPaidRevival compares these numbers with the account that is loaded next. They are
        // noted now, because they can change during the call. If the service has refused to pay, they don't match.
        var vStateIfPaid = (vFallen, RevivalCount: vFallen?.a_iRevival ?? 0, OdinLeft: a_lOdin - lPrice);

        // If the account is out of sync, the call only loads it again, and pays nothing.
        var isPaymentSent = m_bDBSync;
        yield return vCall;

        if (WasAccepted)
            m_vUnconfirmedRevival = default;
        else if (isPaymentSent)
            m_vUnconfirmedRevival = vStateIfPaid;
    }

    /// <summary>Revives the main character after a payment, if they are still in the stage.</summary>
    private static void ReviveHero()
    {
        if (Stage.OrNull() is { Mode: FreeFightMode } vFreeFight)
            vFreeFight.Revival(bIsPay: true);
        else
            Stage.OrNull()?.a_vResultUI.OrNull()?.OnResurrection(isPay: true);
    }

    /// <summary>
    /// Reads an extra reward: items or halcons (upgrade stones) as cards that the player turns, or other resources.
    /// </summary>
    private void ReadExtraReward(JsonNode vReply)
    {
        var vStageRow = vReply["table1"]?[0];
        var vKindOfReward = vReply["table2"]?[0];
        var vReward = vReply["table3"];

        UpdateStageRewardsRecevieState(vStageRow);
        JsonNode? vItems = null;
        JsonNode? vDrawnHalcon = null;
        switch ((KQ_ExtraRewardTYPE)KQ_JSONCtrl.GetBYTE(vKindOfReward, "RewardsTYPE"))
        {
            case KQ_ExtraRewardTYPE.equipment:
                vItems = vReward;
                break;
            case KQ_ExtraRewardTYPE.random_halcon:
                OnAPI_RESOURCE_UPDATE(vReward);
                vDrawnHalcon = vReply["table4"]?[0];
                break;
            case KQ_ExtraRewardTYPE.resource:
                OnAPI_RESOURCE_UPDATE(vReward);
                break;
            default:
                m_bAPIResultFail = true;
                break;
        }

        // Without new cards, this removes those of the last reward.
        ReadRewardCards(vItems, vDrawnHalcon, STEP.API_GET_ADDITIONAL_REWARDS);
    }
}
