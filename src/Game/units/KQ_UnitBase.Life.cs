namespace Orvane.Game;

// Health of a unit, and its recovery. Offline, it changes immediately. In a room, the service must confirm every
// change.
public partial class KQ_UnitBase
{
    protected int m_iMaxHP;
    protected int m_iHP;

    /// <summary>True once a unit without a death animation has died.</summary>
    protected bool m_bIsDead;

    private int m_iDeadHP;
    private int m_iRecoverHP;
    private float m_fRecoverTime = -1;

    /// <summary>Health. A new value doesn't update the gauges. Use <see cref="SetHP"/> for that.</summary>
    public int a_iHP
    {
        get => m_iHP;
        set => m_iHP = value;
    }

    public int a_iMaxHP => m_iMaxHP;

    /// <summary>Health of the unit after its death: 0, or the maximum if a tug of war has ended there.</summary>
    public int a_iDeadHP => m_iDeadHP;

    /// <summary>Health in percent.</summary>
    public float a_fHPpercentage => m_iMaxHP < 1 ? 0 : m_iHP * 100f / m_iMaxHP;

    /// <summary>Health from 0 to 1.</summary>
    public float a_intTOfloat => m_iMaxHP < 1 ? 0 : (float)m_iHP / m_iMaxHP;

    /// <summary>True if the unit has no health left. This is the same as <see cref="IsDie()"/>.</summary>
    public bool HasNoHealth => IsDie();

    /// <summary>True if the health is a tug of war: the attacks of one team raise it.</summary>
    private bool HasTwoWayGauge => m_eTwoWayGaugeType != KQ_TwoWayGaugeType.None;

    /// <summary>
    /// Reads the health from the stats and restores it completely. A tug of war begins in the middle.
    /// </summary>
    public virtual void ResetSTATs()
    {
        if (m_vUnitBaseDB == null)
            return;

        m_iHP = m_vUnitBaseDB.GetSTAT(KQ_StatType.HP) + m_vUnitBaseDB.GetSTAT(KQ_StatType.ExtraHP);
        m_iMaxHP = m_eTwoWayGaugeType == KQ_TwoWayGaugeType.Normal ? 2 * m_iHP : m_iHP;
        m_iRecoverHP = m_vUnitBaseDB.GetSTAT(KQ_StatType.Recover);
        ResetRecoverTime();
    }

    /// <summary>Gives the unit the health of a dead one (see <see cref="a_iDeadHP"/>).</summary>
    private void LoseAllHealth() => m_iHP = m_iDeadHP;

    /// <summary>Sets the health and updates the gauges.</summary>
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

    /// <summary>Adds the health of a potion, with an effect and a number that all players see.</summary>
    public void UsePotion(int iHealth)
    {
        var iBefore = m_iHP;
        RecoveryHP(iHealth);
        InvokeFX(m_vPotionFX);

        var iRecovered = m_iHP - iBefore;
        if (iRecovered > 0)
            HitNumbers.ShowConfirmed(this, this, [(int)KQ_DamageType.blood], [iRecovered]);
    }

    /// <summary>Restarts the time until the next recovery. Called for each hit.</summary>
    public virtual void ResetRecoverTime() => m_fRecoverTime = m_vUnitBaseDB?.GetRecoverDelay() ?? m_fRecoverTime;

    /// <summary>
    /// Returns true once the unit has begun to die. That can be later than <see cref="IsDie()"/>, for example while the
    /// unit is grabbed.
    /// </summary>
    public virtual bool IsDead() => m_bIsDead;

    /// <summary>Returns true if the unit has no health left.</summary>
    public bool IsDie() => IsDie(m_iHP, 0);

    /// <summary>Returns true if the unit would have no health left after this damage.</summary>
    public bool IsDie(int iDamage) => IsDie(m_iHP, iDamage);

    /// <summary>
    /// Returns true if the damage uses up the health. A normal tug of war also ends at the maximum. If the result is
    /// true, this also sets <see cref="a_iDeadHP"/>.
    /// </summary>
    public bool IsDie(int iHP, int iDamage)
    {
        var lLeft = (long)iHP - iDamage;
        var isBelowTop = m_eTwoWayGaugeType != KQ_TwoWayGaugeType.Normal || lLeft < m_iMaxHP;
        if (lLeft > 0 && isBelowTop)
            return false;

        m_iDeadHP = ClampHP(lLeft);
        return true;
    }

    /// <summary>Takes all health if the unit whose fate this one shares is dead or gone.</summary>
    public void UpdateSharingDestiny()
    {
        if (m_iSharingDestinyUnitID == 0 || HasNoHealth || KQ_UIBaseEx.a_vCurrent3D.OrNull() is not { } vScreen)
            return;

        var vPartner = vScreen.FindUnit<KQ_UnitBase>(m_iSharingDestinyUnitID).OrNull();
        if (vPartner == null || vPartner.HasNoHealth)
            LoseAllHealth();
    }

    /// <summary>Lets the unit recover health, or die if it has none. Runs in every frame.</summary>
    public virtual void UpdateHP()
    {
        // In a tug of war, a unit can also die at full health, or its health moves back to the middle.
        var isIdleAtFullHealth = m_iHP >= m_iMaxHP && !HasTwoWayGauge;
        if (m_vUnitBaseDB == null || isIdleAtFullHealth || !KQ_UIBase.a_bCanPlay)
            return;

        // A unit that has begun to die stays dead, even if something has healed it since.
        if (IsDead())
            LoseAllHealth();

        if (HasNoHealth)
            DieOrRevive();
        else
            RecoverHealth(m_vUnitBaseDB.GetRecoverDelay());
    }

    private void DieOrRevive()
    {
        // A grabbed unit doesn't die before it is released. A dying unit cannot be controlled either, so it dies only
        // once.
        StopSpawnANI();
        if (CanControl())
            Start(OnDIE());

        // A bot has no player who could revive it.
        if (IsOwnBot)
            CheckMeleeBotRevival();
    }

    private int ClampHP(long lHP) => (int)Math.Max(0, Math.Min(lHP, m_iMaxHP));

    /// <summary>
    /// Recovers health at regular intervals, except during a skill. A tug of war moves back to the middle instead.
    /// </summary>
    /// <param name="fDelay">Seconds between two recoveries. The unit doesn't recover if it is 0 or less.</param>
    private void RecoverHealth(float fDelay)
    {
        if (fDelay <= 0 || m_iRecoverHP < 1 || IsRemote)
            return;

        // After a skill, the whole delay begins again.
        if (a_vActiveSkill != null)
        {
            m_fRecoverTime = MathF.Max(m_fRecoverTime, fDelay);
            return;
        }

        var iAmount = AdvanceRecovery(fDelay);
        if (HasTwoWayGauge)
        {
            var iToMiddle = m_iMaxHP / 2 - m_iHP;
            iAmount = Math.Clamp(iToMiddle, -iAmount, iAmount);
        }

        if (iAmount != 0)
            GainHealth(iAmount);
    }

    /// <summary>
    /// Counts down to the next recovery. Returns how much health the unit recovers in this frame, which is usually 0.
    /// If the delay is shorter than a frame, there can be several recoveries at once.
    /// </summary>
    private int AdvanceRecovery(float fDelay)
    {
        var iAmount = 0;
        m_fRecoverTime -= Time.Delta;
        while (m_fRecoverTime <= 0)
        {
            iAmount += AddBuffs(m_iRecoverHP, KQ_StatType.Recover);
            m_fRecoverTime += fDelay;
        }

        // At full health, the rest of the interval is dropped, and a whole one begins.
        var isFull = iAmount > 0 && (long)m_iHP + iAmount >= m_iMaxHP;
        if (isFull)
            m_fRecoverTime = fDelay;

        return iAmount;
    }
}
