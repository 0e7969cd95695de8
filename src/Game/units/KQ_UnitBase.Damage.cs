using static Orvane.Game.KQ_StatType;

namespace Orvane.Game;

// From the touch of a weapon to the loss of life. Clients in a room draw from one generator, so the order of all rolls
// is fixed.
public partial class KQ_UnitBase
{
    /// <summary>A stat that a unit lacks still reads 1, so the special kinds of damage count only from here.</summary>
    private const int LeastSpecialAP = 2;

    /// <summary>How much harder the running skill strikes for having been held back.</summary>
    protected float m_fActiveOverforceRate = 1;

    public enum DamageResult
    {
        Success,

        /// <summary>It takes the damage without flinching.</summary>
        DamageOnly,
        Miss,
        Count,
    }

    /// <summary>Decides whether a touch counts, and uses up this unit's one hit of the weapon's window if so.</summary>
    public virtual KQ_HitResult OnHIT(KQ_ColliderCtrl? vAttack)
    {
        if (
            !KQ_UIBase.a_bCanPlay
            || vAttack.OrNull()?.a_vColliderHost.OrNull() is not { } vHost
            || !vHost.a_vHostUnit.Exists()
        )
        {
            return KQ_HitResult.Pass;
        }

        var bAncient = vHost.a_vActiveSkill?.a_bAncient == true;
        var bShielded = m_fSkillTailTIME > 0 || a_vActiveSkill?.a_bImmortal == true;
        if (
            (bShielded && !bAncient)
            || a_vActiveSkill?.a_bAncient == true
            || !CanDefend(bAncient)
            || !vHost.a_dicHIT.TryAdd(m_iID, this)
        )
        {
            return KQ_HitResult.Pass;
        }

        ResetRecoverTime();
        return KQ_HitResult.Hit;
    }

    /// <summary>What a weapon's hit state makes of a result.</summary>
    public virtual DamageResult CheckAnimHit(int iAnimHit, DamageResult eDefault) => eDefault;

    /// <summary>The unit's stat with its buffs.</summary>
    public int GetStatResult(KQ_UnitBase? vUnitBase, KQ_BuffOptionType eOptionType, KQ_StatType eStatType) =>
        eOptionType == KQ_BuffOptionType.stat && vUnitBase.Exists() ? vUnitBase.Buffed(eStatType) : 0;

    public virtual DamageResult CalcDAMAGE(KQ_ColliderCtrl? vAttack)
    {
        ApplyNetSEED();
        if (
            m_vUnitBaseDB == null
            || !vAttack.Exists()
            || vAttack.a_vColliderHost.OrNull() is not { } vHost
            || vHost.a_vHostUnit.OrNull() is not { m_vUnitBaseDB: { } vAttackerDB } vAttacker
            || !HitNumbers.Open(this, vAttacker, out var vNumbers)
        )
        {
            return DamageResult.Miss;
        }

        if (vAttack.a_bHeal)
        {
            var iAmount = vAttackerDB.GetSTAT(AP);
            vNumbers.Add(KQ_DamageType.blood, -iAmount);
            Take(vAttacker, iAmount, vNumbers, 0);
            return DamageResult.Miss;
        }

        var vSkill = vHost.a_vActiveSkill;
        var fBlendRate = vSkill?.GetBlendRate() ?? 1;
        if (vSkill?.a_bAncient != true && m_vUnitBaseDB.GetSTAT(DL) >= 1 && !vAttacker.Roll(HR, AL, this, DL))
        {
            vNumbers.Add(KQ_DamageType.miss, 1);
            if (KQ_UIBase.a_bCanUseNET)
                Take(vAttacker, 0, vNumbers, fBlendRate);
            else
                vNumbers.Show();

            return CheckAnimHit(vAttack.a_iHitAnimState, DamageResult.Miss);
        }

        if (vAttacker.IsRemote)
            return CheckAnimHit(vAttack.a_iHitAnimState, DamageResult.Success);

        Strike(new Blow(vAttacker, vSkill, fBlendRate * KQ_UIBase.a_fActionDR), vNumbers, fBlendRate);
        return CanFall() ? DamageResult.Success
            : IsDie() ? DamageResult.DamageOnly
            : CheckAnimHit(vAttack.a_iHitAnimState, DamageResult.Success);
    }

    /// <summary>Divides last: a hundredth is none in binary, so that a share of 0.2 of 250 would come to 49.</summary>
    private static int Share(int iValue, float fPerCent) => (int)(iValue * fPerCent / 100);

    private static int Raised(int iValue, float fPerCent) => iValue + Share(iValue, fPerCent);

    private int Buffed(KQ_StatType eStat) => Buffed(m_vUnitBaseDB?.GetSTAT(eStat) ?? 0, eStat);

    private int Buffed(int iValue, KQ_StatType eStat) =>
        Raised(iValue, GetBuffOptionRate(KQ_BuffOptionType.stat, eStat));

    private bool Roll(KQ_StatType eFormula, KQ_StatType eOwn, KQ_UnitBase vTarget, KQ_StatType eTheirs) =>
        KQ_FormulaData.CheckRATE(
            eFormula,
            Buffed(eOwn),
            m_vUnitBaseDB!.GetBASIC(eOwn),
            vTarget.Buffed(eTheirs),
            vTarget.m_vUnitBaseDB!.GetBASIC(eTheirs)
        );

    private void Strike(in Blow vBlow, in HitNumbers vNumbers, float fBlendRate)
    {
        var vAttacker = vBlow.Attacker;
        var iTotal = PlainDamage(vBlow, vNumbers) + ElementDamage(vBlow, vNumbers);
        if (vBlow.Stat(PierceAP) is >= LeastSpecialAP and var iPierce)
            iTotal += vNumbers.Add(KQ_DamageType.pierce, vBlow.Draw(PierceDI, PierceDB, iPierce - Buffed(PierceDP)));

        if (vBlow.Stat(BloodAP) is >= LeastSpecialAP and var iBlood)
            vAttacker.Drain(vBlow.Draw(BloodDI, BloodDB, iBlood - Buffed(BloodDP)));

        // Team 0 pushes a tug of war up.
        var iChange =
            !HasTwoWayGauge || vAttacker.m_btTEAM != 0 ? Math.Min(iTotal, m_iHP)
            : Math.Abs((long)iTotal) >= m_iMaxHP - m_iHP ? m_iHP - m_iMaxHP
            : -iTotal;
        if (KQ_UIBase.a_bCanUseNET)
            (KQ_UIBase.CurrentMode as PlunderMode)?.OnBlow(vAttacker, this, IsDie(iChange));
        else
            RewardOffline(vAttacker, iChange);

        Take(vAttacker, iChange, vNumbers, fBlendRate);
        if (KQ_UIBase.a_bCanUseNET)
            Reflect(vAttacker, iTotal, vNumbers);
        else
            HostStage.OrNull()?.NotifyMode(vAttacker as KQ_CharacterCtrl, this, iChange, vAttacker.m_btTEAM);
    }

    private int PlainDamage(in Blow vBlow, in HitNumbers vNumbers)
    {
        var vAttacker = vBlow.Attacker;
        var iPower =
            vBlow.Stat(AP)
            + vBlow.Stat(ExtraAP)
            - Buffed(DP)
            - Buffed(ExtraDP)
            + (vAttacker.m_eUnitTYPE, m_eUnitTYPE) switch
            {
                (KQ_UnitType.Char, KQ_UnitType.None) => vAttacker.Buffed(pveAP),
                (KQ_UnitType.Char, KQ_UnitType.Char) => vAttacker.Buffed(pvpAP) - Buffed(pvpDP),
                (KQ_UnitType.None, KQ_UnitType.Char) => -Buffed(pveDP),
                _ => 0,
            };
        var iDamage = Raised(vBlow.Draw(DI, DB, iPower), vAttacker.GetBuffOptionRate(KQ_BuffOptionType.damage_up, 0));
        return vAttacker.Roll(CriticalHR, CriticalAL, this, CriticalDL)
            ? vNumbers.Add(
                KQ_DamageType.critical,
                iDamage + vBlow.Draw(CriticalDI, CriticalDB, vBlow.Stat(CriticalAP) - Buffed(CriticalDP))
            )
            : vNumbers.Add(KQ_DamageType.normal, iDamage);
    }

    private int ElementDamage(in Blow vBlow, in HitNumbers vNumbers)
    {
        var iTotal = 0;
        for (var eElement = KQ_ElementType.Fire; eElement < KQ_ElementType.Count; eElement++)
        {
            var iPower = vBlow.Attacker.Buffed(vBlow.Attacker.m_vUnitBaseDB!.GetElementAP(eElement), ElementAP);
            if (iPower < LeastSpecialAP)
                continue;

            iPower += (vBlow.Skill?.GetSTAT(ElementAP) ?? 0) - Buffed(m_vUnitBaseDB!.GetElementDP(eElement), ElementDP);
            iTotal += vNumbers.Add(eElement, vBlow.Draw(ElementDI, ElementDB, iPower));
        }

        return iTotal;
    }

    private void Drain(int iAmount)
    {
        // What the fallen has set flying may still strike. A sip of life would let him earn the level that fills it,
        // and never rise.
        if (m_eUnitTYPE != KQ_UnitType.Char || IsDead())
            return;

        HitNumbers.Open(this, this, out var vNumbers);
        vNumbers.Add(KQ_DamageType.blood, iAmount);
        if (KQ_UIBase.a_bCanUseNET)
        {
            SendCS_DEFEND_REQ(
                KQ_DefendAction.Damage,
                0,
                0,
                -iAmount,
                m_btTEAM,
                vNumbers.Kinds,
                vNumbers.Values,
                0,
                false
            );
        }
        else
        {
            SetHP(WithinGauge((long)m_iHP + iAmount));
            vNumbers.Show();
        }
    }

    private void Reflect(KQ_UnitBase vAttacker, int iTotal, in HitNumbers vNumbers)
    {
        var fPerCent = GetBuffOptionRate(KQ_BuffOptionType.damage_reflect, 0);
        var iWay = vAttacker.HasTwoWayGauge && m_btTEAM == 0 ? -1 : 1;
        if (fPerCent > 0 && Share(iTotal, fPerCent) is >= 1 and var iReflected)
        {
            vAttacker.SendHit(
                this,
                iWay * iReflected,
                [.. vNumbers.Kinds!],
                vNumbers.Values!.ConvertAll(iValue => Share(iValue, fPerCent)),
                0
            );
        }
    }

    /// <summary>
    /// Offline the life changes at once. In a room the attacker's driver asks for it, and the answer shows it.
    /// </summary>
    private void Take(KQ_UnitBase vAttacker, int iChange, in HitNumbers vNumbers, float fBlendRate)
    {
        if (!KQ_UIBase.a_bCanUseNET)
        {
            SetHP(WithinGauge((long)m_iHP - iChange));
            vNumbers.Show();
            DoSpawnTRAP(KQ_TriggerType.hp);
        }
        else if (!vAttacker.CanREV())
        {
            SendHit(vAttacker, iChange, vNumbers.Kinds, vNumbers.Values, fBlendRate);
        }
    }

    private void SendHit(KQ_UnitBase vAttacker, int iChange, List<int>? vKinds, List<int>? vValues, float fBlendRate) =>
        SendCS_DEFEND_REQ(
            KQ_DefendAction.Damage,
            (byte)vAttacker.m_eUnitTYPE,
            vAttacker.m_lUnitID,
            iChange,
            vAttacker.m_btTEAM,
            vKinds,
            vValues,
            fBlendRate,
            false
        );

    /// <param name="Rate">The share of the attacker's power that this blow of this skill carries on this
    /// screen.</param>
    private readonly record struct Blow(KQ_UnitBase Attacker, KQ_SkillBase? Skill, float Rate)
    {
        /// <summary>Buffs raise the attacker's share, not the skill's.</summary>
        public int Stat(KQ_StatType eStat) => Attacker.Buffed(eStat) + (Skill?.GetSTAT(eStat) ?? 0);

        public int Draw(KQ_StatType eSpread, KQ_StatType eBound, int iPower)
        {
            var iDrawn = unchecked(
                (int)KQ_FormulaData.CheckBOUND(eBound, KQ_FormulaData.PickRANGE(eSpread, (long)(Rate * iPower)))
            );
            return (int)(iDrawn * Attacker.m_fActiveOverforceRate);
        }
    }
}
