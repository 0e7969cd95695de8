namespace Orvane.Game;

/// <summary>
/// The buffs of a character record or unit, the sums of their option rates and the server's records of them.
/// </summary>
public class KQ_BuffCMD
{
    private readonly OrderedDictionary<int, KQ_Buff> m_dicBuff = [];
    private readonly Dictionary<int, float> m_dicBuffOptionRate = [];
    private readonly Dictionary<int, KQ_BuffDB> m_dicBuffDB = [];

    // What each buff put into the sums: one that did not apply when it came must take nothing out when it ends.
    private readonly List<(int BuffID, KQ_BuffOptionData Option)> m_vAdded = [];

    public virtual List<int> GetBuffIDList() => [.. m_dicBuff.Keys];

    public void Watch(ref StateHash hash)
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
        m_vAdded.Clear();
    }

    public virtual void AddBuff(KQ_BuffDB vBuffDB)
    {
        int iDuration = (int)vBuffDB.GetDuration();
        if (iDuration > 0)
            AddBuff(vBuffDB.a_iBuffID, iDuration, (int)vBuffDB.GetCool());
    }

    /// <summary>Starts a buff. Buffs of one id never stack: the new one replaces the old.</summary>
    public virtual void AddBuff(int iBuffID, int iDuration, int iCool)
    {
        if (KQ_GlobalChartMGR.a_inst.GetData<KQ_BuffData>(KQ_ChartType.Buff, iBuffID) is not { } vData)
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

    /// <summary>
    /// Adds a buff's rates to the sums, provided that a stage is being played in which the buff applies.
    /// </summary>
    public virtual void AddBuffOptionRate(KQ_Buff vBuff)
    {
        if (
            KQ_UIBase.a_vCurrentUI.OrNull() is not KQ_PlayUI vStage
            || vBuff.a_vData?.IsStageFlag(vStage.a_eStageType) != true
        )
        {
            return;
        }
        foreach (var vOption in vBuff.a_vData.GetOptions())
        {
            m_dicBuffOptionRate[vOption.GetKey()] =
                m_dicBuffOptionRate.GetValueOrDefault(vOption.GetKey()) + vOption.a_fRate;
            m_vAdded.Add((vBuff.a_iBuffID, vOption));
        }
    }

    public virtual void RemoveBuffOptionRate(int iBuffID)
    {
        for (int i = m_vAdded.Count - 1; i >= 0; i--)
        {
            var (iOwner, vOption) = m_vAdded[i];
            if (iOwner == iBuffID)
            {
                m_dicBuffOptionRate[vOption.GetKey()] -= vOption.a_fRate;
                m_vAdded.RemoveAt(i);
            }
        }
    }

    public virtual float GetBuffOptionRate(KQ_BuffOptionType eOptionType, KQ_StatType eStatType) =>
        m_dicBuffOptionRate.GetValueOrDefault(KQ_BuffOptionData.GetKey(eOptionType, eStatType));

    /// <summary>
    /// What the buffs would give in a stage of that kind, whatever the screen; <c>count</c> stands for any kind.
    /// </summary>
    public virtual float GetTotalBuffOptionRate(KQ_BuffOptionType eOptionType, KQ_StageType eStageType)
    {
        // PERF: every hit that earns experience asks.
        var fTotal = 0f;
        foreach (var (_, vBuff) in m_dicBuff)
        {
            if (eStageType == KQ_StageType.count || vBuff.a_vData?.IsStageFlag(eStageType) == true)
                fTotal += vBuff.a_vData?.GetOptionData(eOptionType)?.a_fRate ?? 0;
        }

        return fTotal;
    }

    public virtual void AddBuffDB(KQ_BuffDB vBuffDB)
    {
        m_dicBuffDB[vBuffDB.a_iBuffID] = vBuffDB;
        AddBuff(vBuffDB);
    }

    public virtual void AddBuffDB(JsonNode vData) => AddBuffDB(new KQ_BuffDB(vData));

    public virtual KQ_BuffDB? GetBuffDB(int iBuffID) => m_dicBuffDB.GetValueOrDefault(iBuffID);

    /// <summary>Takes out what has run out.</summary>
    public void UpdateBuffTimer()
    {
        for (int i = m_dicBuff.Count - 1; i >= 0; i--)
        {
            var (iBuffID, vBuff) = m_dicBuff.GetAt(i);
            if (vBuff.a_fDuration <= 0)
                RemoveBuff(iBuffID);
        }
    }
}
