namespace Orvane.Game;

/// <summary>
/// Active trigger of a level script. Counts the events at each of its traps, for one unit or for the whole stage.
/// </summary>
public partial class KQ_TriggerBase(KQ_TriggerData vTriggerData) : KQ_NetOBJ
{
    public override KQ_NetOBJType a_eNetHostTYPE => KQ_NetOBJType.Trigger;

    public KQ_TriggerData a_vTriggerData => vTriggerData;

    /// <summary>Number of events so far at each trap, in the order of <see cref="KQ_TriggerData.a_vTrap"/>.</summary>
    public int[] a_vCounts { get; } = new int[vTriggerData.a_vCount?.Length ?? 0];

    /// <summary>Creates the trigger of a table row, or returns null if its type is unknown.</summary>
    public static KQ_TriggerBase? CreateTrigger(KQ_TriggerData? vData) =>
        vData?.a_eType switch
        {
            KQ_TriggerType.hp => new KQ_TriggerHP(vData),
            KQ_TriggerType.usingskill => new KQ_TriggerUsingSKILL(vData),
            KQ_TriggerType.endskill => new KQ_TriggerEndsSKILL(vData),
            < KQ_TriggerType.count => new KQ_TriggerBase(vData),
            _ => null,
        };

    /// <summary>Returns true if an event at this trap counts.</summary>
    public virtual bool CanInvoke(KQ_TriggerCtrl? vCtrl, KQ_OBJBase? vHost, int iTrap) =>
        vTriggerData.a_vActions != null && vTriggerData.a_dicTRAP.ContainsKey(iTrap);

    /// <summary>
    /// Counts an event at a trap, such as the death of a monster. A trap is a spawn group or an action that the trigger
    /// watches. Returns true if the trigger is complete, also at later events.
    /// </summary>
    /// <param name="iTrap">ID of the spawn group or action. 0 for the whole level.</param>
    public virtual bool Invoke(KQ_TriggerCtrl? vCtrl, KQ_OBJBase? vHost, int iTrap)
    {
        if (!CanInvoke(vCtrl, vHost, iTrap) || vTriggerData.a_vCount is not { } vRequiredCounts)
            return false;

        var iTrapIndex = vTriggerData.a_dicTRAP[iTrap];
        if (a_vCounts[iTrapIndex] < vRequiredCounts[iTrapIndex])
        {
            a_vCounts[iTrapIndex]++;
            vCtrl.OrNull()?.SendCC_TRIGGER(this, bDeleted: false);
        }

        return IsComplete(vRequiredCounts);
    }

    /// <summary>True if all traps have reached their required counts.</summary>
    private bool IsComplete(int[] vRequiredCounts)
    {
        for (var i = 0; i < vRequiredCounts.Length; i++)
        {
            if (a_vCounts[i] < vRequiredCounts[i])
                return false;
        }

        return true;
    }

    public virtual CC_TRIGGER ToCC_TRIGGER(bool bDeleted) =>
        new() { m_bDeleted = bDeleted, m_vCounts = bDeleted ? [] : [.. a_vCounts] };

    /// <summary>
    /// Takes over the counts from another client. This starts no actions, because the other client sends those itself.
    /// </summary>
    public virtual void OnCC_TRIGGER(CC_TRIGGER vRecord)
    {
        var iCount = Math.Min(vRecord.m_vCounts.Count, a_vCounts.Length);
        vRecord.m_vCounts.CopyTo(0, a_vCounts, 0, iCount);
    }
}
