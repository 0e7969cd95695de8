namespace Orvane.Game;

// How a unit's life changes: here at once, or in a shared scene by the word of the room.
public partial class KQ_UnitBase
{
    public float a_fHPpercentage => m_iMaxHP < 1 ? 0 : m_iHP * 100f / m_iMaxHP;

    public virtual void RecoveryHP(int iRecoveryAmount)
    {
        if (iRecoveryAmount >= 0 && m_iMaxHP >= 0)
            m_iHP = (int)Math.Min(m_iMaxHP, (long)m_iHP + iRecoveryAmount);
    }

    /// <param name="bSendNOW">False lets it leave with the other requests at the end of the frame.</param>
    public virtual void SendCS_DEFEND_REQ(
        byte btAction, byte btAttackType, long lAttackHost, int iDamage, byte btTeam, List<int>? DamageType, List<int>? DamageValue,
        float fFreeFightAttackRate, bool bSendNOW)
    {
        if (!KQ_UIBase.a_bCanUseNET)
            return;

        var vRequest = new CS_DEFEND_REQ
        {
            m_btAction = btAction,
            m_btAttackTYPE = btAttackType,
            m_lAttackHost = lAttackHost,
            m_btTargetTYPE = (byte)m_eUnitTYPE,
            m_lTargetID = m_lUnitID,
            m_iDamage = iDamage,
            m_btTeam = btTeam,
            m_fFreeFightAttackRate = fFreeFightAttackRate,
        };
        if (DamageType != null)
            (vRequest.m_vDT, vRequest.m_vDV) = (DamageType, DamageValue ?? []);

        if (!bSendNOW)
            KQ_UIBase.a_vCurrentUI.OrNone()?.AddCS_DEFEND_REQ(vRequest);
        else if (RoomOfScreen is { } vRoom)
            vRequest.Send(vRoom);
    }
}
