namespace Orvane.Game;

// The paid revival, and the reward that a stage gives once.
public partial class KQ_AccountCtrl
{
    private const int RevivalPriceShort = -18;

    // The fall whose price went unanswered, and what it leaves if it was taken.
    private (KQ_CharacterCtrl? Fallen, int Fall, long OdinLeft) m_vUnheardRevival;

    /// <summary>
    /// Has no completion: the answer itself revives the hero, or the balance that is loaded after that was lost.
    /// </summary>
    public IEnumerator DoAPI_CHARACTER_REVIVAL(int iStageID) =>
        PayRevival(
            Stage.OrNull()?.a_vMainChar.OrNull(),
            KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, iStageID)?.a_iRevivalCost ?? 0,
            ReviveHero,
            APIUpdate(STEP.API_CHARACTER_REVIVAL, null, m_strGameDB, Device.Current.Id, m_lSerialNO, iStageID)
        );

    public void OnAPI_CHARACTER_REVIVAL(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .Refuse(RevivalPriceShort, "text_key_error_odin_shortage")
            .Accept(Math.Max(0, GetResultCode(vRESULT)))
            .RetryOtherCodes()
            .Apply(Revive);

    /// <summary><paramref name="onFinish"/> runs only when the reward was paid.</summary>
    public IEnumerator DoAPI_GET_ADDITIONAL_REWARDS(int iStageID, Callback? onFinish)
    {
        yield return LoadBehindWaitPopup(
            STEP.API_GET_ADDITIONAL_REWARDS,
            null,
            m_lSerialNO,
            GetCharacterDB()?.a_lSerialNO ?? 0,
            iStageID
        );
        if (onFinish != null && !m_bAPIResultFail)
        {
            KQ_MissionMGR.a_inst.ProgressMission();
            yield return DoAPI_MISSIONS_UPDATE(onFinish);
        }
    }

    public void OnAPI_GET_ADDITIONAL_REWARDS(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        // Ignoring the retry box must count as a refusal, too.
        m_bAPIResultFail = true;
        Reply(vRESULT, bERROR).RetryOtherCodes().Apply(ReadExtraReward);
    }

    public virtual void UpdateStageRewardsRecevieState(JsonNode? vRow) => RecordNamedBy(vRow)?.FromJSON(vRow);

    private void Revive(JsonNode vReply)
    {
        if (vReply["table1"]?[0] is not { Count: > 0 })
            return;

        // It has been paid also when he has left the stage meanwhile.
        OnAPI_RESOURCE_UPDATE(vReply["table1"]);
        ReviveHero();
    }

    /// <summary>The price of this fall was taken unheard, as the balance shows that has been loaded since.</summary>
    public bool HasPaidRevival(KQ_CharacterCtrl? vFallen) =>
        m_bDBSync && m_vUnheardRevival == (vFallen, vFallen?.a_iRevival, a_lOdin);

    /// <summary>Whoever has paid unheard gets what he has paid for.</summary>
    private IEnumerator PayRevival(KQ_CharacterCtrl? vFallen, long lPrice, Action onPaidBefore, IEnumerator vPay)
    {
        if (HasPaidRevival(vFallen))
        {
            onPaidBefore();
            yield break;
        }

        var (bWasInSync, iFall, lOdinLeft) = (m_bDBSync, vFallen?.a_iRevival ?? 0, a_lOdin - lPrice);
        yield return vPay;
        if (WasAccepted)
            m_vUnheardRevival = default;
        else if (bWasInSync)
            m_vUnheardRevival = (vFallen, iFall, lOdinLeft);
    }

    private static void ReviveHero()
    {
        if (Stage.OrNull() is { Mode: FreeFightMode } vFreeFight)
            vFreeFight.Revival(true);
        else
            Stage.OrNull()?.a_vResultUI.OrNull()?.OnResurrection(true);
    }

    private void ReadExtraReward(JsonNode vReply)
    {
        UpdateStageRewardsRecevieState(vReply["table1"]?[0]);
        var eType = (KQ_ExtraRewardTYPE)KQ_JSONCtrl.GetBYTE(vReply["table2"]?[0], "RewardsTYPE");
        if (eType >= KQ_ExtraRewardTYPE.count)
            m_bAPIResultFail = true;
        else if (eType != KQ_ExtraRewardTYPE.equipment)
            OnAPI_RESOURCE_UPDATE(vReply["table3"]);

        ReadRewardCards(
            eType == KQ_ExtraRewardTYPE.equipment ? vReply["table3"] : null,
            eType == KQ_ExtraRewardTYPE.random_halcon ? vReply["table4"]?[0] : null,
            STEP.API_GET_ADDITIONAL_REWARDS
        );
    }
}
