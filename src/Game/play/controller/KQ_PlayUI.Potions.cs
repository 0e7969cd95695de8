namespace Orvane.Game;

// The room's confirmation of a potion that the main character has asked to drink.
public partial class KQ_PlayUI
{
    public override void OnCS_DEFEND_ACK(KQ_Session vSession, CS_DEFEND_ACK vRecord)
    {
        base.OnCS_DEFEND_ACK(vSession, vRecord);
        if (vRecord is { m_btAction: KQ_PotionCtrl.DefendAction, m_btTargetTYPE: (byte)KQ_UnitType.Char }
            && m_vMainChar.OrNone() is { } vChar && vRecord.m_lTargetID == vChar.a_lUnitID && !vChar.IsDie() && !vChar.IsDead())
        {
            a_vGamePanel.OrNone()?.UsingPotionResponse();
            vChar.RecoveryHP(vRecord.m_iDamage);
        }
    }
}
