namespace Orvane.Game;

/// <summary>
/// Counts only while a unit's life passes a test: per cent (0) or points (1), at least (0) or at most (1), the limit.
/// </summary>
public class KQ_TriggerHP(KQ_TriggerData vData) : KQ_TriggerBase(vData)
{
    public override bool CanInvoke(KQ_TriggerCtrl? vCtrl, KQ_OBJBase? vHost, int iTrap)
    {
        if (
            vHost.OrNull() is not KQ_UnitBase vUnit
            || a_vTriggerData.a_vParam is not [var iMeasure, var iTest, var iLimit]
        )
        {
            return false;
        }

        var dValue =
            iMeasure == 1 ? vUnit.a_iHP
            : vUnit.a_iMaxHP < 1 ? 0
            : vUnit.a_iHP * 100.0 / vUnit.a_iMaxHP;
        var bFails = iMeasure is 0 or 1 && (iTest == 0 ? dValue < iLimit : iTest == 1 && dValue > iLimit);
        return !bFails && base.CanInvoke(vCtrl, vHost, iTrap);
    }
}

/// <summary>Counts only for the skill that its parameter names, as the unit starts it.</summary>
public class KQ_TriggerUsingSKILL(KQ_TriggerData vData) : KQ_TriggerBase(vData)
{
    // It is hit at the end of the frame, when the chosen skill has already become the active one.
    public override bool CanInvoke(KQ_TriggerCtrl? vCtrl, KQ_OBJBase? vHost, int iTrap) =>
        vHost.OrNull() is KQ_UnitBase vUnit
        && a_vTriggerData.a_vParam is [var iID]
        && (vUnit.a_vActiveSkill ?? vUnit.a_vAISkill)?.GetSKILLID() == iID
        && base.CanInvoke(vCtrl, vHost, iTrap);
}

/// <summary>Counts only for the skill that its parameter names, as the unit ends it.</summary>
public class KQ_TriggerEndsSKILL(KQ_TriggerData vData) : KQ_TriggerBase(vData)
{
    public override bool CanInvoke(KQ_TriggerCtrl? vCtrl, KQ_OBJBase? vHost, int iTrap) =>
        vHost.OrNull() is KQ_AnimatableUnit { a_vEndedSkill: { } vSkill }
        && a_vTriggerData.a_vParam is [var iID]
        && vSkill.GetSKILLID() == iID
        && base.CanInvoke(vCtrl, vHost, iTrap);
}
