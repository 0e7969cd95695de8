namespace Orvane.Dev;

/// <summary>The main character of <see cref="ControlsShowcase"/>: does with a <see cref="DevFighter"/> what the stick says.</summary>
public sealed class DevHero : KQ_CharacterCtrl
{
    private const int SampleLife = 52_000, LifePerBlow = 800;

    private static readonly IReadOnlyList<string> SlotKeys = ["Attack", "Skill1", "Skill2", "Skill3", "Skill4"];

    private KQ_SkillBase? skill;
    private int blowsSeen;

    public override KQ_SkillBase? a_vActiveSkill => skill;

    private static KQ_PlayUI Stage => (KQ_PlayUI)KQ_UIBase.a_vCurrentUI!;

    private DevFighter Figure => Owner.Get<DevFighter>()!;

    public override void ResetSTATs() => m_iHP = m_iMaxHP = SampleLife;

    public override void RecoveryHP(int iRecoveryAmount)
    {
        base.RecoveryHP(iRecoveryAmount);
        Figure.ExecFX(((ControlsShowcase)Stage).HealEffect);
    }

    public override void OnUPDATE()
    {
        base.OnUPDATE();
        a_vCharacterDB!.UpdateSKILLs();
        TakeBlows();
        skill = Figure.IsActing ? skill : null;
        if (Figure.IsStanding)
            Obey(Stage.a_vJoystickCtrl!);
    }

    private void TakeBlows()
    {
        // He is spared while the player is in the options.
        m_iHP = Math.Max(0, m_iHP - (Stage.a_bShowsPopup ? 0 : Figure.BlowsTaken - blowsSeen) * LifePerBlow);
        blowsSeen = Figure.BlowsTaken;
        if (m_bIsDead && Figure.IsStanding)
            ResetSTATs();
        else if (!m_bIsDead && IsDie())
            Figure.Fall();
        m_bIsDead = IsDie();
    }

    private void Obey(KQ_JoystickCtrl stick)
    {
        float bearing = stick.a_iLocalDIR * MathF.Tau / KQ_JoystickCtrl.FacingSteps;
        var way = stick.a_iDIR == KQ_JoystickCtrl.m_iDirectionNone ? default : new Vector3(MathF.Sin(bearing), 0, MathF.Cos(bearing));
        if (Figure.IsActing && skill?.CanBreak() != true)
            return;
        if (stick.GetTouched("Dodge") && m_fDodgeTime <= 0)
        {
            stick.ResetTouched("Dodge");
            (skill, m_fDodgeTime) = (null, KQ_Constant.a_fDodgeDelay);
            Figure.Roll(way == default ? Owner.Forward : way);
        }
        else if (!UseSkill(stick) && !Figure.IsActing)
            Figure.Run(way);
    }

    /// <summary>A skill breaks off the attack, which goes on for as long as its button is held.</summary>
    private bool UseSkill(KQ_JoystickCtrl stick)
    {
        for (int slot = SlotKeys.Count - 1; slot >= (Figure.IsActing ? 1 : 0); slot--)
        {
            bool wanted = stick.GetTouched(SlotKeys[slot]) || stick.GetPressed(SlotKeys[slot]);
            if (!wanted || a_vCharacterDB!.GetSKILL((KQ_SkillSLOT)slot) is not { } chosen || !chosen.IsReady())
                continue;
            stick.ResetTouched(SlotKeys[slot]);
            skill = chosen;
            skill.Invoke(this);
            Figure.Strike(skill);
            return true;
        }

        return false;
    }
}
