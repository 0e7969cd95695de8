namespace Orvane.Game;

/// <summary>
/// Trigger that counts events only while a unit's health is high or low enough. It has three parameters: the unit of
/// measurement, the comparison and the limit.
/// </summary>
public class KQ_TriggerHP(KQ_TriggerData vData) : KQ_TriggerBase(vData)
{
    // Values of the first parameter.
    private const int InPercent = 0;
    private const int InPoints = 1;

    // Values of the second parameter.
    private const int AtLeast = 0;
    private const int AtMost = 1;

    public override bool CanInvoke(KQ_TriggerCtrl? vCtrl, KQ_OBJBase? vHost, int iTrap)
    {
        if (vHost.OrNull() is not KQ_UnitBase vUnit || a_vTriggerData.a_vParam is not { Length: 3 } vParam)
            return false;

        return PassesTest(vUnit, iMeasure: vParam[0], iComparison: vParam[1], iLimit: vParam[2])
            && base.CanInvoke(vCtrl, vHost, iTrap);
    }

    /// <summary>Compares a unit's health with the limit. Unknown parameters pass.</summary>
    private static bool PassesTest(KQ_UnitBase vUnit, int iMeasure, int iComparison, int iLimit)
    {
        if (iMeasure is not (InPercent or InPoints))
            return true;

        double dHealth = vUnit.a_iHP;
        if (iMeasure == InPercent)
            dHealth = vUnit.a_iMaxHP < 1 ? 0 : vUnit.a_iHP * 100.0 / vUnit.a_iMaxHP;

        return iComparison switch
        {
            AtLeast => dHealth >= iLimit,
            AtMost => dHealth <= iLimit,
            _ => true,
        };
    }
}

/// <summary>Trigger that counts when a unit begins to use the skill in its parameter.</summary>
public class KQ_TriggerUsingSKILL(KQ_TriggerData vData) : KQ_TriggerBase(vData)
{
    public override bool CanInvoke(KQ_TriggerCtrl? vCtrl, KQ_OBJBase? vHost, int iTrap)
    {
        if (vHost.OrNull() is not KQ_UnitBase vUnit || a_vTriggerData.a_vParam is not { Length: 1 } vParam)
            return false;

        // Triggers run at the end of the frame. By then, the chosen skill is usually the active one.
        var vSkill = vUnit.a_vActiveSkill ?? vUnit.a_vAISkill;
        return vSkill?.GetSKILLID() == vParam[0] && base.CanInvoke(vCtrl, vHost, iTrap);
    }
}

/// <summary>Trigger that counts when a unit has finished the skill in its parameter.</summary>
public class KQ_TriggerEndsSKILL(KQ_TriggerData vData) : KQ_TriggerBase(vData)
{
    public override bool CanInvoke(KQ_TriggerCtrl? vCtrl, KQ_OBJBase? vHost, int iTrap)
    {
        if (vHost.OrNull() is not KQ_AnimatableUnit vUnit || a_vTriggerData.a_vParam is not { Length: 1 } vParam)
            return false;

        return vUnit.a_vEndedSkill?.GetSKILLID() == vParam[0] && base.CanInvoke(vCtrl, vHost, iTrap);
    }
}
