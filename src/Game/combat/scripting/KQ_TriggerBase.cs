namespace Orvane.Game;

/// <summary>The hits that the traps of one trigger row have had on one controller.</summary>
public partial class KQ_TriggerBase(KQ_TriggerData vTriggerData) : KQ_NetOBJ
{
    public override KQ_NetOBJType a_eNetHostTYPE => KQ_NetOBJType.Trigger;

    public KQ_TriggerData a_vTriggerData => vTriggerData;

    /// <summary>In the order of the row's traps.</summary>
    public int[] a_vCounts { get; } = new int[vTriggerData.a_vCount?.Length ?? 0];

    /// <summary>None for an unknown kind. Most kinds differ only in who fires them.</summary>
    public static KQ_TriggerBase? CreateTrigger(KQ_TriggerData? vData) =>
        vData?.a_eType switch
        {
            KQ_TriggerType.hp => new KQ_TriggerHP(vData),
            KQ_TriggerType.usingskill => new KQ_TriggerUsingSKILL(vData),
            KQ_TriggerType.endskill => new KQ_TriggerEndsSKILL(vData),
            < KQ_TriggerType.count => new KQ_TriggerBase(vData),
            _ => null,
        };

    public virtual bool CanInvoke(KQ_TriggerCtrl? vCtrl, KQ_OBJBase? vHost, int iTrap) =>
        vTriggerData.a_vActions != null && vTriggerData.a_dicTRAP.ContainsKey(iTrap);

    /// <summary>Counts a hit. True once every trap has had its hits, and for every hit after that.</summary>
    public virtual bool Invoke(KQ_TriggerCtrl? vCtrl, KQ_OBJBase? vHost, int iTrap)
    {
        if (!CanInvoke(vCtrl, vHost, iTrap) || vTriggerData.a_vCount is not { } vNeeded)
            return false;

        var iPlace = vTriggerData.a_dicTRAP[iTrap];
        if (a_vCounts[iPlace] < vNeeded[iPlace])
        {
            a_vCounts[iPlace]++;
            vCtrl.OrNull()?.SendCC_TRIGGER(this, bDeleted: false);
        }

        for (var i = 0; i < vNeeded.Length; i++)
        {
            if (a_vCounts[i] < vNeeded[i])
                return false;
        }

        return true;
    }

    public virtual CC_TRIGGER ToCC_TRIGGER(bool bDeleted) =>
        new() { m_bDeleted = bDeleted, m_vCounts = bDeleted ? [] : [.. a_vCounts] };

    /// <summary>Takes over the counts of another client; they never start actions here.</summary>
    public virtual void OnCC_TRIGGER(CC_TRIGGER vRecord) =>
        vRecord.m_vCounts.CopyTo(0, a_vCounts, 0, Math.Min(vRecord.m_vCounts.Count, a_vCounts.Length));
}
