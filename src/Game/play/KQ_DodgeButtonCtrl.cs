namespace Orvane.Game;

/// <summary>Dodge button. Shows how long the hero has to wait before the next dodge.</summary>
public class KQ_DodgeButtonCtrl : KQ_JoyButtonCtrl
{
    public override void OnUPDATE(KQ_UIBaseEx? vHostUI, KQ_UnitBase? vUnit)
    {
        m_fCoolTIME = vUnit.OrNull()?.a_fDodgeTime ?? m_fCoolTIME;
        base.OnUPDATE(vHostUI, vUnit);
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        m_fTotalTIME = KQ_Constant.a_fDodgeDelay;
        ResetEnableIMG(true);
    }
}
