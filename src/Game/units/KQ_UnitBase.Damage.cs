using static Orvane.Game.KQ_StatType;

namespace Orvane.Game;

// Hits: from the contact with a weapon to the loss of health. All clients in a room draw the same random numbers for a
// hit. So the order of the draws must never change.
public partial class KQ_UnitBase
{
    /// <summary>
    /// Least attack value of special damage, such as that of an element. A unit without the stat has the value 1, which
    /// must not count.
    /// </summary>
    private const int LeastSpecialAP = 2;

    /// <summary>Argument for buffs that raise no stat.</summary>
    private const KQ_StatType NoStat = 0;

    // Rows of the formula table whose names say little.
    private const KQ_StatType Accuracy = AL;
    private const KQ_StatType Evasion = DL;
    private const KQ_StatType CriticalAccuracy = CriticalAL;
    private const KQ_StatType CriticalEvasion = CriticalDL;
    private const KQ_StatType HitFormula = HR;
    private const KQ_StatType CriticalHitFormula = CriticalHR;

    /// <summary>Damage factor of the active skill because of its overforce charge.</summary>
    protected float m_fActiveOverforceRate = 1;

    public enum DamageResult
    {
        /// <summary>The unit takes damage and plays the animation of a hit.</summary>
        Success,

        /// <summary>The unit takes damage, but the hit doesn't interrupt it.</summary>
        DamageOnly,
        Miss,
        Count,
    }

    /// <summary>
    /// Decides whether the contact with a weapon is a hit. A weapon can hit each unit only once until it is switched on
    /// again.
    /// </summary>
    public virtual KQ_HitResult OnHIT(KQ_ColliderCtrl? vAttack)
    {
        var vAttacker = vAttack.OrNull()?.a_vColliderHost.OrNull();
        if (!KQ_UIBase.a_bCanPlay || vAttacker == null || !vAttacker.a_vHostUnit.Exists())
            return KQ_HitResult.Pass;

        var isAncientAttack = vAttacker.a_vActiveSkill?.a_bAncient == true;
        if (IsProtectedBySkill(isAncientAttack))
            return KQ_HitResult.Pass;

        // For example, nothing hits a dead unit, or one that is just appearing.
        if (!CanDefend(isAncientAttack))
            return KQ_HitResult.Pass;

        var isFirstHit = vAttacker.a_dicHIT.TryAdd(m_iID, this);
        if (!isFirstHit)
            return KQ_HitResult.Pass;

        // A hit delays the next recovery of health.
        ResetRecoverTime();
        return KQ_HitResult.Hit;
    }

    /// <summary>
    /// Returns true if the unit's own skill protects it. Nothing can hit a unit that uses an ancient skill. An immortal
    /// skill protects it from all other attacks, and a little longer than it lasts.
    /// </summary>
    private bool IsProtectedBySkill(bool isAncientAttack)
    {
        if (a_vActiveSkill?.a_bAncient == true)
            return true;

        var isImmortal = m_fSkillTailTIME > 0 || a_vActiveSkill?.a_bImmortal == true;
        return isImmortal && !isAncientAttack;
    }

    /// <summary>Decides how the unit reacts to a hit.</summary>
    /// <param name="iAnimHit">Animation that the weapon wants the unit to play.</param>
    /// <param name="eDefault">Result without this animation.</param>
    public virtual DamageResult CheckAnimHit(int iAnimHit, DamageResult eDefault) => eDefault;

    /// <summary>Returns a stat of a unit with its buffs. Only the option type <c>stat</c> is supported.</summary>
    public int GetStatResult(KQ_UnitBase? vUnitBase, KQ_BuffOptionType eOptionType, KQ_StatType eStatType)
    {
        var isSupported = eOptionType == KQ_BuffOptionType.stat && vUnitBase.Exists();
        return isSupported ? vUnitBase!.GetBuffedStat(eStatType) : 0;
    }

    /// <summary>
    /// Calculates a hit, subtracts the damage from the health, and returns how the unit reacts. In a room, the service
    /// subtracts it.
    /// </summary>
    public virtual DamageResult CalcDAMAGE(KQ_ColliderCtrl? vAttack)
    {
        // Healing counts as a miss, because the unit must not react as if it was hurt.
        const DamageResult eNoReaction = DamageResult.Miss;

        UseSharedRandomNumbers();
        if (m_vUnitBaseDB == null || vAttack.OrNull()?.a_vColliderHost.OrNull() is not { } vHost)
            return eNoReaction;

        if (vHost.a_vHostUnit.OrNull() is not { m_vUnitBaseDB: { } vAttackerDB } vAttacker)
            return eNoReaction;

        // The damage numbers over the unit can only be missing if no 3D screen is open. Then there is no fight either.
        if (!HitNumbers.TryCreate(this, vAttacker, out var vNumbers))
            return eNoReaction;

        if (!vAttack!.a_bHeal)
            return TakeHit(vAttacker, vHost.a_vActiveSkill, vAttack.a_iHitAnimState, vNumbers);

        Heal(vAttacker, vAttackerDB.GetSTAT(AP), vNumbers);
        return eNoReaction;
    }

    /// <summary>
    /// Decides whether an attack misses, and otherwise takes its damage. Returns how the unit reacts.
    /// </summary>
    private DamageResult TakeHit(KQ_UnitBase vAttacker, KQ_SkillBase? vSkill, int iHitAnimState, in HitNumbers vNumbers)
    {
        // Some animations of a skill do more damage than others.
        var fBlendRate = vSkill?.GetBlendRate() ?? 1;
        var vAttack = new Attack(vAttacker, vSkill, fBlendRate);
        var bCanMiss = vSkill?.a_bAncient != true && m_vUnitBaseDB!.GetSTAT(Evasion) >= 1;
        if (bCanMiss && !vAttacker.DrawChance(HitFormula, Accuracy, this, Evasion))
        {
            ShowMiss(vAttack, vNumbers);

            // CheckAnimHit returns Miss, except for a power hit. That throws the unit to the ground even if it misses.
            return CheckAnimHit(iHitAnimState, DamageResult.Miss);
        }

        // In a room, only the client that controls the attacker calculates the damage, and sends it to the service.
        if (vAttacker.IsRemote)
            return CheckAnimHit(iHitAnimState, DamageResult.Success);

        TakeDamage(vAttack, vNumbers);

        // Near an edge, even a dead unit plays the animation of the hit first, so that it can be pushed over.
        if (CanFall())
            return DamageResult.Success;

        // A unit that has just died plays its death and not the animation of a hit.
        return HasNoHealth ? DamageResult.DamageOnly : CheckAnimHit(iHitAnimState, DamageResult.Success);
    }

    /// <summary>Returns a percentage of a value.</summary>
    private static int PercentOf(int iValue, float fPercent)
    {
        // The division comes last. Otherwise rounding errors would make 20 % of 250 come to 49.
        return (int)(iValue * fPercent / 100);
    }

    private static int AddPercent(int iValue, float fPercent) => iValue + PercentOf(iValue, fPercent);

    private int GetBuffedStat(KQ_StatType eStat) => AddBuffs(m_vUnitBaseDB?.GetSTAT(eStat) ?? 0, eStat);

    /// <summary>Adds to a value what the unit's buffs give to a stat.</summary>
    private int AddBuffs(int iValue, KQ_StatType eStat) =>
        AddPercent(iValue, GetBuffOptionRate(KQ_BuffOptionType.stat, eStat));

    /// <summary>
    /// Decides at random whether the unit succeeds against a target, by comparing a stat of each. The formula is that
    /// of hits or of critical hits.
    /// </summary>
    private bool DrawChance(KQ_StatType eFormula, KQ_StatType eOwnStat, KQ_UnitBase vTarget, KQ_StatType eTargetStat) =>
        KQ_FormulaData.CheckRATE(
            eFormula,
            GetBuffedStat(eOwnStat),
            m_vUnitBaseDB!.GetBASIC(eOwnStat),
            vTarget.GetBuffedStat(eTargetStat),
            vTarget.m_vUnitBaseDB!.GetBASIC(eTargetStat)
        );

    /// <summary>
    /// Takes a hit with a healing weapon, which ignores all defence. Healers have a negative attack value, so the hit
    /// adds health. With a positive value, it would do damage.
    /// </summary>
    private void Heal(KQ_UnitBase vHealer, int iAttackValue, in HitNumbers vNumbers)
    {
        vNumbers.Add(KQ_DamageType.blood, -iAttackValue);
        ChangeHealth(vHealer, iAttackValue, vNumbers, fPointRate: 0);
    }

    private void ShowMiss(in Attack vAttack, in HitNumbers vNumbers)
    {
        vNumbers.Add(KQ_DamageType.miss, 1);

        // In a room, the other players see the miss when the service has confirmed it.
        if (KQ_UIBase.a_bCanUseNET)
            ChangeHealth(vAttack.Attacker, iLostHealth: 0, vNumbers, vAttack.BlendRate);
        else
            vNumbers.Show();
    }

    /// <summary>
    /// Calculates the damage of an attack, subtracts it from the health and rewards the attacker. In a room, only the
    /// client that controls the attacker runs this, and the service has to confirm the damage first.
    /// </summary>
    private void TakeDamage(in Attack vAttack, in HitNumbers vNumbers)
    {
        var vAttacker = vAttack.Attacker;

        // All kinds of damage draw random numbers. In another order, the same seed would give other damage.
        var iDamage = CalcNormalDamage(vAttack, vNumbers);
        iDamage += CalcElementDamage(vAttack, vNumbers);
        iDamage += CalcPierceDamage(vAttack, vNumbers);
        HealAttackerWithBlood(vAttack);

        var iLostHealth = LimitDamage(iDamage, vAttacker.m_btTEAM);
        if (KQ_UIBase.a_bCanUseNET)
        {
            LoseHealthOnline(vAttacker, iLostHealth, vNumbers, vAttack.BlendRate);
            ReflectDamage(vAttacker, iDamage, vNumbers);
        }
        else
        {
            // Offline, there are no buffs that reflect damage.
            LoseHealthOffline(vAttacker, iLostHealth, vNumbers, vAttack.BlendRate);
        }
    }

    /// <summary>Sends the damage to the service. The attacker is rewarded when the service has confirmed it.</summary>
    private void LoseHealthOnline(KQ_UnitBase vAttacker, int iLostHealth, in HitNumbers vNumbers, float fPointRate)
    {
        (KQ_UIBase.CurrentMode as PlunderMode)?.OnHit(vAttacker, this, IsDie(iLostHealth));
        ChangeHealth(vAttacker, iLostHealth, vNumbers, fPointRate);
    }

    private void LoseHealthOffline(KQ_UnitBase vAttacker, int iLostHealth, in HitNumbers vNumbers, float fPointRate)
    {
        // The rewards come first, because they depend on the health before the hit.
        RewardOffline(vAttacker, iLostHealth);
        ChangeHealth(vAttacker, iLostHealth, vNumbers, fPointRate);
        HostStage.OrNull()?.NotifyMode(vAttacker as KQ_CharacterCtrl, this, iLostHealth, vAttacker.m_btTEAM);
    }

    /// <summary>
    /// Returns how much health the unit really loses, which is not more than it has. If the attacks of a team raise the
    /// health, the result is negative.
    /// </summary>
    private int LimitDamage(int iDamage, byte btAttackerTeam)
    {
        if (!IsRaisedBy(btAttackerTeam))
            return Math.Min(iDamage, m_iHP);

        var iHealthToTop = m_iMaxHP - m_iHP;
        return Math.Abs((long)iDamage) >= iHealthToTop ? -iHealthToTop : -iDamage;
    }

    /// <summary>
    /// Returns true if the attacks of a team raise the unit's health. That is so for team 0 in a tug of war, where the
    /// other team lowers it.
    /// </summary>
    private bool IsRaisedBy(byte btTeam) => HasTwoWayGauge && btTeam == 0;

    /// <summary>
    /// Calculates the damage without elements and other special damage. It depends on the difference between the
    /// attacker's attack (stats with AP) and this unit's defence (stats with DP). It can be critical.
    /// </summary>
    private int CalcNormalDamage(in Attack vAttack, in HitNumbers vNumbers)
    {
        var vAttacker = vAttack.Attacker;
        var iPower = vAttack.GetStat(AP) + vAttack.GetStat(ExtraAP) - GetBuffedStat(DP) - GetBuffedStat(ExtraDP);
        iPower += GetPvpOrPvePower(vAttacker);

        var fBonusPercent = vAttacker.GetBuffOptionRate(KQ_BuffOptionType.damage_up, NoStat);
        var iDamage = AddPercent(vAttack.DrawDamage(eRandomRange: DI, eLimits: DB, iPower), fBonusPercent);
        var isCritical = vAttacker.DrawChance(CriticalHitFormula, CriticalAccuracy, this, CriticalEvasion);
        if (!isCritical)
            return vNumbers.Add(KQ_DamageType.normal, iDamage);

        var iCriticalPower = vAttack.GetStat(CriticalAP) - GetBuffedStat(CriticalDP);
        iDamage += vAttack.DrawDamage(eRandomRange: CriticalDI, eLimits: CriticalDB, iCriticalPower);
        return vNumbers.Add(KQ_DamageType.critical, iDamage);
    }

    /// <summary>
    /// Returns what the stats add that count only between heroes (pvp), or only between heroes and monsters (pve).
    /// </summary>
    private int GetPvpOrPvePower(KQ_UnitBase vAttacker)
    {
        const KQ_UnitType eHero = KQ_UnitType.Char;
        const KQ_UnitType eMonster = KQ_UnitType.None;
        return (vAttacker.m_eUnitTYPE, m_eUnitTYPE) switch
        {
            (eHero, eMonster) => vAttacker.GetBuffedStat(pveAP),
            (eHero, eHero) => vAttacker.GetBuffedStat(pvpAP) - GetBuffedStat(pvpDP),
            (eMonster, eHero) => -GetBuffedStat(pveDP),
            _ => 0,
        };
    }

    /// <summary>Calculates the damage of all elements that the attacker has.</summary>
    private int CalcElementDamage(in Attack vAttack, in HitNumbers vNumbers)
    {
        var vAttacker = vAttack.Attacker;
        var iTotal = 0;
        for (var eElement = KQ_ElementType.Fire; eElement < KQ_ElementType.Count; eElement++)
        {
            var iPower = vAttacker.AddBuffs(vAttacker.m_vUnitBaseDB!.GetElementAP(eElement), ElementAP);
            var hasElement = iPower >= LeastSpecialAP;
            if (!hasElement)
                continue;

            // A skill only makes an element stronger that the attacker has already.
            iPower += vAttack.Skill?.GetSTAT(ElementAP) ?? 0;
            iPower -= AddBuffs(m_vUnitBaseDB!.GetElementDP(eElement), ElementDP);
            iTotal += vNumbers.Add(eElement, vAttack.DrawDamage(eRandomRange: ElementDI, eLimits: ElementDB, iPower));
        }

        return iTotal;
    }

    private int CalcPierceDamage(in Attack vAttack, in HitNumbers vNumbers)
    {
        var iPower = vAttack.GetStat(PierceAP);
        if (iPower < LeastSpecialAP)
            return 0;

        var iDamage = vAttack.DrawDamage(eRandomRange: PierceDI, eLimits: PierceDB, iPower - GetBuffedStat(PierceDP));
        return vNumbers.Add(KQ_DamageType.pierce, iDamage);
    }

    /// <summary>Blood damage doesn't hurt the target, but heals the attacker.</summary>
    private void HealAttackerWithBlood(in Attack vAttack)
    {
        var iPower = vAttack.GetStat(BloodAP);
        if (iPower < LeastSpecialAP)
            return;

        var iDrained = vAttack.DrawDamage(eRandomRange: BloodDI, eLimits: BloodDB, iPower - GetBuffedStat(BloodDP));
        vAttack.Attacker.DrainHealth(iDrained);
    }

    /// <summary>Gives a hero the health that they have drained from a target.</summary>
    private void DrainHealth(int iAmount)
    {
        // The missiles of a dead hero can still hit. They must not heal, or the hero would be neither dead nor alive.
        if (m_eUnitTYPE != KQ_UnitType.Char || IsDead())
            return;

        // If TryCreate fails, vNumbers shows nothing, but the hero is healed anyway.
        HitNumbers.TryCreate(this, this, out var vNumbers);
        vNumbers.Add(KQ_DamageType.blood, iAmount);
        GainHealth(iAmount, vNumbers);

        // In a room, the numbers are shown when the service has confirmed the healing.
        if (!KQ_UIBase.a_bCanUseNET)
            vNumbers.Show();
    }

    /// <summary>Adds health. In a room, asks the service for it, which takes negative damage for that.</summary>
    private void GainHealth(int iAmount, in HitNumbers vNumbers = default)
    {
        if (KQ_UIBase.a_bCanUseNET)
            SendOwnDefend(KQ_DefendAction.Damage, lValue: 0, iAmount: -iAmount, vNumbers.Kinds, vNumbers.Values);
        else
            SetHP(ClampHP((long)m_iHP + iAmount));
    }

    /// <summary>Sends the damage that the unit's buffs reflect to the attacker.</summary>
    private void ReflectDamage(KQ_UnitBase vAttacker, int iDamage, in HitNumbers vNumbers)
    {
        var fPercent = GetBuffOptionRate(KQ_BuffOptionType.damage_reflect, NoStat);
        if (fPercent <= 0)
            return;

        var iReflected = PercentOf(iDamage, fPercent);
        if (iReflected < 1)
            return;

        // Reflected damage is an attack of this unit on its attacker. In a tug of war, the attacks of one team raise
        // the health, so their damage is negative.
        if (vAttacker.IsRaisedBy(m_btTEAM))
            iReflected = -iReflected;

        List<int> vKinds = [.. vNumbers.Kinds!];
        var vValues = vNumbers.Values!.ConvertAll(iValue => PercentOf(iValue, fPercent));

        // The rate 0 marks damage as reflected. It then has a look of its own, and earns no points in a free fight.
        vAttacker.SendHit(this, iReflected, vKinds, vValues, fPointRate: 0);
    }

    /// <summary>
    /// Subtracts health, or adds it if the value is negative. In a room, the client that controls the attacker asks the
    /// service for it. <see cref="OnCS_DEFEND_ACK"/> then changes the health on all clients.
    /// </summary>
    private void ChangeHealth(KQ_UnitBase vAttacker, int iLostHealth, in HitNumbers vNumbers, float fPointRate)
    {
        if (!KQ_UIBase.a_bCanUseNET)
        {
            SetHP(ClampHP((long)m_iHP - iLostHealth));
            vNumbers.Show();
            TellLevelScript(KQ_TriggerType.hp);
        }
        else if (!vAttacker.IsControlledElsewhere)
        {
            SendHit(vAttacker, iLostHealth, vNumbers.Kinds, vNumbers.Values, fPointRate);
        }
    }

    /// <summary>Asks the service to subtract health from this unit because of an attacker.</summary>
    /// <param name="fPointRate">Factor of the points that the hit earns in a free fight.</param>
    private void SendHit(
        KQ_UnitBase vAttacker,
        int iLostHealth,
        List<int>? vKinds,
        List<int>? vValues,
        float fPointRate
    ) =>
        SendCS_DEFEND_REQ(
            KQ_DefendAction.Damage,
            (byte)vAttacker.m_eUnitTYPE,
            vAttacker.m_lUnitID,
            iLostHealth,
            vAttacker.m_btTEAM,
            vKinds,
            vValues,
            fPointRate,
            bSendNOW: false
        );

    /// <summary>Attack whose damage is being calculated.</summary>
    /// <param name="Skill">Skill of the attack, or null.</param>
    /// <param name="BlendRate">Factor of the damage for the animation of the skill.</param>
    private readonly record struct Attack(KQ_UnitBase Attacker, KQ_SkillBase? Skill, float BlendRate)
    {
        /// <summary>Factor of the damage for the animation and for the stage.</summary>
        private readonly float fDamageRate = BlendRate * KQ_UIBase.a_fActionDR;

        /// <summary>
        /// Returns a stat of the attacker plus that of the skill. Buffs only raise the stat of the attacker.
        /// </summary>
        public int GetStat(KQ_StatType eStat) => Attacker.GetBuffedStat(eStat) + (Skill?.GetSTAT(eStat) ?? 0);

        /// <summary>
        /// Draws the damage for a difference between attack and defence: for example, 100 becomes a number from 90 to
        /// 110.
        /// </summary>
        /// <param name="eRandomRange">Formula with the range of the random factor.</param>
        /// <param name="eLimits">Formula with the lowest and highest damage.</param>
        public int DrawDamage(KQ_StatType eRandomRange, KQ_StatType eLimits, int iPower)
        {
            var lDrawn = KQ_FormulaData.PickRANGE(eRandomRange, (long)(fDamageRate * iPower));
            var iDamage = (int)KQ_FormulaData.CheckBOUND(eLimits, lDrawn);

            // After an overforce charge, a skill does more damage. This comes last, so it can exceed the limit.
            return (int)(iDamage * Attacker.m_fActiveOverforceRate);
        }
    }
}
