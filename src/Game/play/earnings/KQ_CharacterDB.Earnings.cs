namespace Orvane.Game;

// Everything that a hero gains in a stage is added here. Gold and experience are counted separately by their source:
// monsters, bonus events, boosts and the reward for the grade.
public partial class KQ_CharacterDB
{
    public override bool CanTrigger() => true;

    /// <summary>Adds gold of the reward for a victory.</summary>
    public override void RewardGold(long lGold) => m_lRewardGold += lGold;

    /// <summary>
    /// Adds gold from monsters. Does nothing after the earnings have been submitted: the room would still pay this
    /// gold, but the submitted balance does not contain it.
    /// </summary>
    public override void AddGold(long lGold)
    {
        if (!m_bEarningsSubmitted)
            m_lStageGold += lGold;
    }

    /// <summary>Adds gold of a boost that the player has bought for this run.</summary>
    public override void BoostGold(long lGold) => m_lBoostGold += lGold;

    /// <summary>
    /// Adds the bonus that buffs and events give on an amount of gold. Fractions are lost, unlike those of experience.
    /// </summary>
    public override void EventGold(float fGold)
    {
        if (m_bEarningsSubmitted)
            return;

        var fBonus = BonusRate(KQ_EventType.hottime_goldboost, KQ_BuffOptionType.gold) * fGold / 100;
        m_lEventGold += (long)fBonus;
        base.EventGold(fBonus);
    }

    /// <summary>
    /// Adds experience of the reward for a victory. Returns true if the hero has reached a new level.
    /// </summary>
    public override bool RewardEXP(long lEXP)
    {
        if (m_vLevelData == null)
            return false;

        m_lRewardEXP += lEXP;
        return AddCharEXP(lEXP);
    }

    /// <summary>
    /// Adds experience of a boost that the player has bought for this run. Returns true if the hero has reached a new
    /// level.
    /// </summary>
    public override bool BoostEXP(long lEXP)
    {
        if (m_vLevelData == null)
            return false;

        m_lBoostEXP += lEXP;
        return AddCharEXP(lEXP);
    }

    /// <summary>Bonus that buffs and events give on an amount of experience.</summary>
    public override float GetEventEXP(float fEXP) =>
        BonusRate(KQ_EventType.hottime_expboost, KQ_BuffOptionType.exp) * fEXP / 100;

    /// <summary>
    /// Adds experience from monsters, and the bonus on it. Only whole points count; the fractions of both are kept
    /// together for the next time. Returns true if the hero has reached a new level.
    /// </summary>
    public override bool AddEXP(float fEXP, float fEventEXP)
    {
        // After the earnings have been submitted, the fight may go on, but nobody would pay for the rest.
        if (m_vLevelData == null || m_bEarningsSubmitted)
            return false;

        var lWholePoints = AddWholePoints(fEXP, ref m_lStageEXP) + AddWholePoints(fEventEXP, ref m_lEventEXP);
        return lWholePoints > 0 && AddCharEXP(lWholePoints);
    }

    public override void AddPoint(long lPoint) => m_lTerritoryPoint += lPoint;

    public override void AddPlunderPoint(long lPoint) => m_lPlunderPoint += lPoint;

    public override void AddBattlePoint(long lPoint) => m_lBattlePoint += lPoint;

    /// <summary>Adds a dropped item, and the copies of it that boosts and events give.</summary>
    /// <param name="btRun">Index of the run in a sweep, or 0.</param>
    public override void AddDropITEM(KQ_ItemBase? vItem, byte btRun)
    {
        if (vItem?.a_vItemData is not { } vRow)
            return;

        if (!m_vStageITEMs.TryGetValue(btRun, out var vDropped))
        {
            vDropped = [];
            m_vStageITEMs[btRun] = vDropped;
        }

        // The service has chosen a grade for each drop, in their order. Copies don't use up any of these grades.
        var iDropIndex = CountDrops(vDropped);
        SetGradeOfDrop(vItem, iDropIndex, btRun);
        RollAttributes(vItem);
        vDropped.Add(vItem);
        AddCopies(vItem, vRow, CopiesOfDrop(btRun), vDropped);

        // Shows the item to the player.
        base.AddDropITEM(vItem, btRun);
    }

    /// <summary>
    /// Gives an item the grade that the service has chosen for it. The service chooses the grades of all drops when the
    /// run starts.
    /// </summary>
    private void SetGradeOfDrop(KQ_ItemBase vItem, int iDropIndex, byte btRun)
    {
        if (m_vStageItemRates.TryGetValue(btRun, out var vGrades) && iDropIndex < vGrades.Count)
            vItem.a_eGrade = (KQ_ItemGradeType)vGrades[iDropIndex];
    }

    /// <summary>Adds copies of an item. They have its grade, but skills and options of their own.</summary>
    private static void AddCopies(KQ_ItemBase vItem, KQ_ItemData vRow, int iCopies, List<KQ_ItemBase> vDropped)
    {
        for (var i = 0; i < iCopies; i++)
        {
            if (KQ_ItemBase.CreateItem<KQ_ItemBase>(vRow) is not { } vCopy)
                break;

            vCopy.a_eGrade = vItem.a_eGrade;
            vCopy.a_bCopyOfDrop = true;
            RollAttributes(vCopy);
            vDropped.Add(vCopy);
        }
    }

    /// <summary>
    /// Lets a monster drop one item of a group that suits the hero's class, unless the run has dropped as many items as
    /// it can.
    /// </summary>
    public override void AddDropITEM(KQ_ItemGroupData? vDropGroup, byte btRun)
    {
        if (vDropGroup == null)
            return;

        var hasDrops = m_vStageITEMs.TryGetValue(btRun, out var vDropped);
        if (hasDrops && CountDrops(vDropped!) >= m_iStageItemMAX)
            return;

        var vItemData = vDropGroup.PickITEM(m_vClassData);
        AddDropITEM(KQ_ItemBase.CreateItem<KQ_ItemBase>(vItemData), btRun);
    }

    /// <summary>
    /// Counts the items that monsters have dropped, without the copies. The number of copies may have changed during
    /// the run, because an event can begin or end.
    /// </summary>
    internal static int CountDrops(IReadOnlyList<KQ_ItemBase> vDropped) =>
        vDropped.Count(static vItem => !vItem.a_bCopyOfDrop);

    /// <summary>Draws the skill and the options of a new item, and calculates its stats.</summary>
    private static void RollAttributes(KQ_ItemBase vItem)
    {
        vItem.CreateItemSkill();
        vItem.CreateOption();
        vItem.UpdateSTATs();
    }

    /// <summary>Number of copies that events and boosts add to each drop.</summary>
    /// <param name="btRun">Index of the run in a sweep, or 0.</param>
    internal int CopiesOfDrop(byte btRun)
    {
        // m_vStageItemRates contains the grades that the service has chosen for the drops. Without them, a run has no
        // copies.
        var hasGrades = m_vStageItemRates.ContainsKey(btRun);
        if (!hasGrades)
            return 0;

        // If several events run, only the last one counts. It brings one copy for each 100 percent.
        var vEvents = KQ_EventMGR.a_inst.GetEventData(KQ_EventType.hottime_itemboost);
        var iEventCopies = (vEvents.FindLast(vEvent => vEvent.IsEvent())?.a_iValue ?? 0) / 100;

        // The player has used boosts for the first runs of this sweep. The rate of a boost is a number of copies.
        var iBoostedRuns = Account.a_iUsedBoostItem;
        var iBoostCopies = btRun < iBoostedRuns ? (int)KQ_BoostData.RateOf(KQ_BoostType.Item) : 0;
        return Math.Max(0, iEventCopies + iBoostCopies);
    }

    /// <summary>
    /// Adds a gain to the fraction that is left from earlier gains. Adds the whole points to a total and returns them.
    /// </summary>
    private long AddWholePoints(float fGain, ref long lTotal)
    {
        m_fEXP += fGain;
        var lWholePoints = Math.Max(0, (long)m_fEXP);
        m_fEXP -= lWholePoints;
        lTotal += lWholePoints;
        return lWholePoints;
    }

    /// <summary>
    /// Bonus on gold or experience in percent. Events count in every stage, buffs and the ancient soul only in
    /// adventures.
    /// </summary>
    /// <param name="eEvent">Kind of the events that count.</param>
    /// <param name="eOption">Option of the buffs that count.</param>
    public float BonusRate(KQ_EventType eEvent, KQ_BuffOptionType eOption)
    {
        float fRate = KQ_EventMGR.a_inst.GetTotalBonus(eEvent);
        var vMode = StageMode.Get(GetStageDB(KQ_ResMGR.a_inst.a_iCurrentStageID)?.a_vStageData);
        if (vMode is not AdventureMode)
            return fRate;

        var hasAncientSoul = a_vAncientForce?.a_bLiberate == true || m_vBuffCMD.ContainsKey((int)KQ_BuffID.AncientSoul);
        var fBuffRate = m_vBuffCMD.GetTotalBuffOptionRate(eOption, vMode.Type);
        return fRate + fBuffRate + (hasAncientSoul ? GetAncientSoulBuffRatio() : 0);
    }
}
