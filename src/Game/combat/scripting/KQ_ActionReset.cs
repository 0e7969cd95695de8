namespace Orvane.Game;

public enum KQ_ActionResetType
{
    trigger = 0,
    action = 1,
    count = 2,
}

/// <summary>
/// Removes active triggers or actions, so that triggers count from zero and actions can start again. The first
/// parameter selects triggers or actions. The others are their IDs. Without IDs, all are removed.
/// </summary>
public class KQ_ActionReset(KQ_ActionData vActionData, KQ_TriggerCtrl? vTriggerCtrl)
    : KQ_ActionBase(vActionData, vTriggerCtrl)
{
    /// <summary>Count if the parameter is missing or invalid.</summary>
    public KQ_ActionResetType a_eResetType =>
        a_vActionData.a_vParam is [0 or 1, ..] vParam ? (KQ_ActionResetType)vParam[0] : KQ_ActionResetType.count;

    public override bool CanInvoke(KQ_OBJBase? vHost) =>
        base.CanInvoke(vHost) && a_eResetType != KQ_ActionResetType.count;
}
