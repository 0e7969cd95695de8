namespace Orvane.Game;

public enum KQ_ActionResetType
{
    trigger = 0,
    action = 1,
    count = 2,
}

/// <summary>
/// Drops live triggers or actions: its first parameter says which of the two, the others name rows, and none means all.
/// </summary>
public class KQ_ActionReset(KQ_ActionData vActionData, KQ_TriggerCtrl? vTriggerCtrl)
    : KQ_ActionBase(vActionData, vTriggerCtrl)
{
    public KQ_ActionResetType a_eResetType =>
        a_vActionData.a_vParam is [0 or 1, ..] vParam ? (KQ_ActionResetType)vParam[0] : KQ_ActionResetType.count;

    public override bool CanInvoke(KQ_OBJBase? vHost) =>
        base.CanInvoke(vHost) && a_eResetType != KQ_ActionResetType.count;
}
