namespace Orvane.Game;

// A unit's life and its recovery: here at once, or in a shared scene by the word of the room.
public partial class KQ_UnitBase
{
    protected int m_iMaxHP;
    protected int m_iHP;
    protected bool m_bIsDead;

    private int m_iDeadHP;
    private int m_iRecoverHP;
    private float m_fRecoverTime = -1;

    /// <summary>Writing it refreshes no display; <see cref="SetHP"/> does.</summary>
    public int a_iHP
    {
        get => m_iHP;
        set => m_iHP = value;
    }

    public int a_iMaxHP => m_iMaxHP;

    public int a_iDeadHP => m_iDeadHP;

    public float a_fHPpercentage => m_iMaxHP < 1 ? 0 : m_iHP * 100f / m_iMaxHP;

    public float a_intTOfloat => m_iMaxHP < 1 ? 0 : (float)m_iHP / m_iMaxHP;

    private bool HasTwoWayGauge => m_eTwoWayGaugeType != KQ_TwoWayGaugeType.None;

    public virtual void ResetSTATs()
    {
        if (m_vUnitBaseDB == null)
            return;

        m_iHP = m_vUnitBaseDB.GetSTAT(KQ_StatType.HP) + m_vUnitBaseDB.GetSTAT(KQ_StatType.ExtraHP);
        m_iMaxHP = m_eTwoWayGaugeType == KQ_TwoWayGaugeType.Normal ? 2 * m_iHP : m_iHP;
        m_iRecoverHP = m_vUnitBaseDB.GetSTAT(KQ_StatType.Recover);
        ResetRecoverTime();
    }

    public void SetHP(int iHP)
    {
        m_iHP = iHP;
        UpdateGaugeHP();
    }

    public virtual void RecoveryHP(int iRecoveryAmount)
    {
        if (iRecoveryAmount >= 0 && m_iMaxHP >= 0)
            SetHP((int)Math.Min(m_iMaxHP, (long)m_iHP + iRecoveryAmount));
    }

    /// <summary>A potion's gift, which everybody sees and hears on him.</summary>
    public void UsePotion(int iLife)
    {
        var iBefore = m_iHP;
        RecoveryHP(iLife);
        InvokeFX(m_vPotionFX);
        if (m_iHP > iBefore)
            HitNumbers.Replay(this, this, [(int)KQ_DamageType.blood], [m_iHP - iBefore], bReflected: false);
    }

    public virtual void ResetRecoverTime() => m_fRecoverTime = m_vUnitBaseDB?.GetRecoverDelay() ?? m_fRecoverTime;

    /// <summary>Whether it has begun to die, which a unit without life does only once it is free to.</summary>
    public virtual bool IsDead() => m_bIsDead;

    /// <summary>Whether its life has run out.</summary>
    public bool IsDie() => IsDie(m_iHP, 0);

    public bool IsDie(int iDamage) => IsDie(m_iHP, iDamage);

    /// <summary>Also notes at which end of its gauge it would die.</summary>
    public bool IsDie(int iHP, int iDamage)
    {
        var lLeft = (long)iHP - iDamage;
        if (lLeft > 0 && (m_eTwoWayGaugeType != KQ_TwoWayGaugeType.Normal || lLeft < m_iMaxHP))
            return false;

        m_iDeadHP = WithinGauge(lLeft);
        return true;
    }

    public void UpdateSharingDestiny()
    {
        if (
            m_iSharingDestinyUnitID != 0
            && !IsDie()
            && KQ_UIBaseEx.a_vCurrent3D.OrNull() is { } vScreen
            && vScreen.FindUnit<KQ_UnitBase>(m_iSharingDestinyUnitID).OrNull()?.IsDie() != false
        )
        {
            m_iHP = m_iDeadHP;
        }
    }

    public virtual void UpdateHP()
    {
        if (m_vUnitBaseDB == null || (!HasTwoWayGauge && m_iHP >= m_iMaxHP) || !KQ_UIBase.a_bCanPlay)
            return;

        if (IsDead())
            m_iHP = m_iDeadHP;

        if (!IsDie())
        {
            Regenerate(m_vUnitBaseDB.GetRecoverDelay());
            return;
        }

        StopSpawnANI();
        if (CanControl())
            Start(OnDIE());

        if (IsOwnBot)
            CheckMeleeBotRevival();
    }

    private int WithinGauge(long lHP) => (int)Math.Max(0, Math.Min(lHP, m_iMaxHP));

    private void Regenerate(float fDelay)
    {
        if (fDelay <= 0 || m_iRecoverHP < 1 || IsRemote)
            return;

        if (a_vActiveSkill != null)
        {
            m_fRecoverTime = MathF.Max(m_fRecoverTime, fDelay);
            return;
        }

        var iAmount = 0;
        for (m_fRecoverTime -= Time.Delta; m_fRecoverTime <= 0; m_fRecoverTime += fDelay)
            iAmount += Buffed(m_iRecoverHP, KQ_StatType.Recover);

        if (iAmount > 0 && (long)m_iHP + iAmount >= m_iMaxHP)
            m_fRecoverTime = fDelay;

        // A tug of war drifts back to its middle from either side.
        if (HasTwoWayGauge)
            iAmount = Math.Clamp(m_iMaxHP / 2 - m_iHP, -iAmount, iAmount);

        if (iAmount == 0)
            return;

        if (KQ_UIBase.a_bCanUseNET)
            SendOwnDefend(KQ_DefendAction.Damage, 0, -iAmount);
        else
            SetHP(WithinGauge((long)m_iHP + iAmount));
    }
}
