namespace Orvane.Game;

// Everything that a character gains in a stage passes through here, and is kept apart by where it came from.
public partial class KQ_CharacterDB
{
    public override bool CanTrigger() => true;

    public override void RewardGold(long lGold) => m_lRewardGold += lGold;

    /// <summary>
    /// It ends with the save, as experience does: the room would pay more than the balance in the save knows of.
    /// </summary>
    public override void AddGold(long lGold) => m_lStageGold += m_bEarningsSubmitted ? 0 : lGold;

    public override void BoostGold(long lGold) => m_lBoostGold += lGold;

    /// <summary>Adds the bonus on that much gold. Unlike experience it carries no fraction.</summary>
    public override void EventGold(float fGold)
    {
        if (m_bEarningsSubmitted)
            return;

        var fBonus = BonusRate(KQ_EventType.hottime_goldboost, KQ_BuffOptionType.gold) * fGold / 100;
        m_lEventGold += (long)fBonus;
        base.EventGold(fBonus);
    }

    public override bool RewardEXP(long lEXP)
    {
        if (m_vLevelData == null)
            return false;

        m_lRewardEXP += lEXP;
        return AddCharEXP(lEXP);
    }

    public override bool BoostEXP(long lEXP)
    {
        if (m_vLevelData == null)
            return false;

        m_lBoostEXP += lEXP;
        return AddCharEXP(lEXP);
    }

    public override float GetEventEXP(float fEXP) =>
        BonusRate(KQ_EventType.hottime_expboost, KQ_BuffOptionType.exp) * fEXP / 100;

    /// <summary>Only whole points are credited; the gain and its bonus share one carry.</summary>
    public override bool AddEXP(float fEXP, float fEventEXP)
    {
        // The fight goes on while its earnings are being handed in, and nobody would pay for the rest of it.
        if (m_vLevelData == null || m_bEarningsSubmitted)
            return false;

        var lWhole = TakeWhole(fEXP, ref m_lStageEXP) + TakeWhole(fEventEXP, ref m_lEventEXP);
        return lWhole > 0 && AddCharEXP(lWhole);
    }

    public override void AddPoint(long lPoint) => m_lTerritoryPoint += lPoint;

    public override void AddPlunderPoint(long lPoint) => m_lPlunderPoint += lPoint;

    public override void AddBattlePoint(long lPoint) => m_lBattlePoint += lPoint;

    /// <summary>
    /// With a drop plan, the item and the copies that boosts add take the plan's next grade together.
    /// </summary>
    public override void AddDropITEM(KQ_ItemBase? vItem, byte btSuppressTime)
    {
        if (vItem?.a_vItemData is not { } vRow)
            return;

        if (!m_vStageITEMs.TryGetValue(btSuppressTime, out var vDropped))
            m_vStageITEMs[btSuppressTime] = vDropped = [];

        var iCopies = CopiesOfDrop(btSuppressTime);
        if (
            m_vStageItemRates.TryGetValue(btSuppressTime, out var vPlan)
            && CountDrops(vDropped) is var iPlace
            && iPlace < vPlan.Count
        )
        {
            vItem.a_eGrade = (KQ_ItemGradeType)vPlan[iPlace];
        }

        vDropped.Add(Rolled(vItem));
        for (var i = 0; i < iCopies && KQ_ItemBase.CreateItem<KQ_ItemBase>(vRow) is { } vCopy; i++)
        {
            (vCopy.a_eGrade, vCopy.a_bCopyOfDrop) = (vItem.a_eGrade, true);
            vDropped.Add(Rolled(vCopy));
        }

        base.AddDropITEM(vItem, btSuppressTime);
    }

    public override void AddDropITEM(KQ_ItemGroupData? vDropGroup, byte btSuppressTime)
    {
        var bFull =
            m_vStageITEMs.TryGetValue(btSuppressTime, out var vDropped) && CountDrops(vDropped) >= m_iStageItemMAX;
        if (vDropGroup != null && !bFull)
            AddDropITEM(KQ_ItemBase.CreateItem<KQ_ItemBase>(vDropGroup.PickITEM(m_vClassData)), btSuppressTime);
    }

    /// <summary>However many copies each had: a hot time may have begun or ended since.</summary>
    internal static int CountDrops(IReadOnlyList<KQ_ItemBase> vDropped) =>
        vDropped.Count(static vItem => !vItem.a_bCopyOfDrop);

    private static KQ_ItemBase Rolled(KQ_ItemBase vItem)
    {
        vItem.CreateItemSkill();
        vItem.CreateOption();
        vItem.UpdateSTATs();
        return vItem;
    }

    /// <summary>Of what drops now: none without a plan. Of several item events only the last one counts.</summary>
    internal int CopiesOfDrop(byte btRun)
    {
        if (!m_vStageItemRates.ContainsKey(btRun))
            return 0;

        var vEvent = KQ_EventMGR
            .a_inst.GetEventData(KQ_EventType.hottime_itemboost)
            .FindLast(vEvent => vEvent.IsEvent());
        var fBoost = btRun < Account.a_iUsedBoostItem ? KQ_BoostData.RateOf(KQ_BoostType.Item) : 0;
        return Math.Max(0, (vEvent?.a_iValue ?? 0) / 100 + (int)fBoost);
    }

    private long TakeWhole(float fGain, ref long lTotal)
    {
        m_fEXP += fGain;
        var lWhole = Math.Max(0, (long)m_fEXP);
        m_fEXP -= lWhole;
        lTotal += lWhole;
        return lWhole;
    }

    /// <summary>In per cent.</summary>
    public float BonusRate(KQ_EventType eEvent, KQ_BuffOptionType eOption)
    {
        float fRate = KQ_EventMGR.a_inst.GetTotalBonus(eEvent);
        var vMode = StageMode.Get(GetStageDB(KQ_ResMGR.a_inst.a_iCurrentStageID)?.a_vStageData);
        if (vMode is not AdventureMode)
            return fRate;

        var bSoul = a_vAncientForce?.a_bLiberate == true || m_vBuffCMD.ContainsKey((int)KQ_BuffID.AncientSoul);
        return fRate + m_vBuffCMD.GetTotalBuffOptionRate(eOption, vMode.Type) + (bSoul ? GetAncientSoulBuffRatio() : 0);
    }
}
