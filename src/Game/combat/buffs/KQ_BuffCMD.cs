namespace Orvane.Game;

/// <summary>
/// Active buffs of a hero or unit, and the total of each of their bonuses. Also keeps the records that the service has
/// sent for a hero's buffs.
/// </summary>
public class KQ_BuffCMD
{
    private readonly OrderedDictionary<int, KQ_Buff> m_dicBuff = [];

    /// <summary>Total bonus in percent for each key of <see cref="KQ_BuffOptionData.GetKey()"/>.</summary>
    private readonly Dictionary<int, float> m_dicBuffOptionRate = [];

    private readonly Dictionary<int, KQ_BuffDB> m_dicBuffDB = [];

    /// <summary>
    /// Bonuses that are in the totals. A buff that doesn't work in the stage in which it started adds nothing, so
    /// nothing may be subtracted when it ends.
    /// </summary>
    private readonly List<(int BuffID, KQ_BuffOptionData Option)> m_vAddedOptions = [];

    public virtual List<int> GetBuffIDList() => [.. m_dicBuff.Keys];

    /// <summary>Adds the IDs of the active buffs to a hash, so that views notice when they change.</summary>
    public void AddBuffIDs(ref StateHash hash)
    {
        foreach (var (iBuffID, _) in m_dicBuff)
            hash.Add(iBuffID);
    }

    public virtual bool ContainsKey(int iBuffID) => m_dicBuff.ContainsKey(iBuffID);

    public virtual KQ_Buff? GetBuff(int iBuffID) => m_dicBuff.GetValueOrDefault(iBuffID);

    public virtual KQ_Buff? GetBuff(KQ_BuffData.Type eType) =>
        m_dicBuff.Values.FirstOrDefault(vBuff => vBuff.a_vData?.a_eBuffType == eType);

    public virtual void Clean()
    {
        m_dicBuff.Clear();
        m_dicBuffOptionRate.Clear();
        m_dicBuffDB.Clear();
        m_vAddedOptions.Clear();
    }

    /// <summary>Starts a buff for the time that is left in its record, if there is any.</summary>
    public virtual void AddBuff(KQ_BuffDB vBuffDB)
    {
        var iDuration = (int)vBuffDB.GetDuration();
        if (iDuration > 0)
            AddBuff(vBuffDB.a_iBuffID, iDuration, (int)vBuffDB.GetCool());
    }

    /// <summary>Starts a buff. If it is active already, it starts again and its bonuses don't add up.</summary>
    public virtual void AddBuff(int iBuffID, int iDuration, int iCool)
    {
        var vData = KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, iBuffID);
        if (vData == null)
            return;

        RemoveBuff(iBuffID);
        var vBuff = new KQ_Buff(vData) { a_fDuration = iDuration, a_fCool = iCool };
        m_dicBuff.Add(iBuffID, vBuff);
        AddBuffOptionRate(vBuff);
    }

    public virtual void RemoveBuff(int iBuffID)
    {
        if (m_dicBuff.Remove(iBuffID))
            RemoveBuffOptionRate(iBuffID);
    }

    public virtual void AddBuffOptionRate(IReadOnlyDictionary<int, KQ_Buff> dicBuff)
    {
        foreach (var vBuff in dicBuff.Values)
            AddBuffOptionRate(vBuff);
    }

    /// <summary>Adds the bonuses of a buff to the totals if the player is in a stage where the buff works.</summary>
    public virtual void AddBuffOptionRate(KQ_Buff vBuff)
    {
        if (KQ_UIBase.a_vCurrentUI.OrNull() is not KQ_PlayUI vStage)
            return;

        if (vBuff.a_vData is not { } vData || !vData.IsStageFlag(vStage.a_eStageType))
            return;

        foreach (var vOption in vData.GetOptions())
        {
            // Bonuses of the same kind have the same key. The list tells what to subtract when the buff ends.
            var iKey = vOption.GetKey();
            m_dicBuffOptionRate[iKey] = m_dicBuffOptionRate.GetValueOrDefault(iKey) + vOption.a_fRate;
            m_vAddedOptions.Add((vBuff.a_iBuffID, vOption));
        }
    }

    /// <summary>Subtracts the bonuses of a buff from the totals.</summary>
    public virtual void RemoveBuffOptionRate(int iBuffID)
    {
        for (var i = m_vAddedOptions.Count - 1; i >= 0; i--)
        {
            if (m_vAddedOptions[i].BuffID != iBuffID)
                continue;

            var vOption = m_vAddedOptions[i].Option;
            m_dicBuffOptionRate[vOption.GetKey()] -= vOption.a_fRate;
            m_vAddedOptions.RemoveAt(i);
        }
    }

    /// <summary>Returns the total of a bonus in percent, for the stage that is being played.</summary>
    public virtual float GetBuffOptionRate(KQ_BuffOptionType eOptionType, KQ_StatType eStatType) =>
        m_dicBuffOptionRate.GetValueOrDefault(KQ_BuffOptionData.GetKey(eOptionType, eStatType));

    /// <summary>
    /// Returns the total of a bonus in percent for any kind of stage, whether it is being played or not. For
    /// <see cref="KQ_StageType.count"/>, all buffs are included, wherever they work.
    /// </summary>
    public virtual float GetTotalBuffOptionRate(KQ_BuffOptionType eOptionType, KQ_StageType eStageType)
    {
        // PERF: runs for every hit that gives experience, so no query is used.
        var fTotal = 0f;
        foreach (var (_, vBuff) in m_dicBuff)
        {
            if (vBuff.a_vData is not { } vData)
                continue;

            var isIncluded = eStageType == KQ_StageType.count || vData.IsStageFlag(eStageType);
            if (isIncluded)
                fTotal += vData.GetOptionData(eOptionType)?.a_fRate ?? 0;
        }

        return fTotal;
    }

    /// <summary>Keeps a record from the service and starts its buff.</summary>
    public virtual void AddBuffDB(KQ_BuffDB vBuffDB)
    {
        m_dicBuffDB[vBuffDB.a_iBuffID] = vBuffDB;
        AddBuff(vBuffDB);
    }

    public virtual void AddBuffDB(JsonNode vData) => AddBuffDB(new KQ_BuffDB(vData));

    /// <summary>Returns the record of a buff, also if only its cooldown is left.</summary>
    public virtual KQ_BuffDB? GetBuffDB(int iBuffID) => m_dicBuffDB.GetValueOrDefault(iBuffID);

    /// <summary>Removes the buffs whose time is over.</summary>
    public void UpdateBuffTimer()
    {
        for (var i = m_dicBuff.Count - 1; i >= 0; i--)
        {
            var (iBuffID, vBuff) = m_dicBuff.GetAt(i);
            if (vBuff.a_fDuration <= 0)
                RemoveBuff(iBuffID);
        }
    }
}
