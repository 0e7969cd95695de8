namespace Orvane.Game;

public partial class KQ_UIBase
{
    /// <summary>For a change of hero: the mark was the other one's.</summary>
    public static void ForgetNewSkills() => a_bNewSkillCheckAtOnce = a_bHasNewSKILL = false;

    /// <summary>Raises the flags of the skill menu's mark; the skill screen lowers them.</summary>
    public void SkillNewCheck()
    {
        var vAccount = Account;
        if (vAccount.GetCharacterDB() is not { } vCharacter)
            return;

        if (vCharacter.CheckNewSkillAtOnce(KQ_ResMGR.a_inst.a_iClassLevel.ElementAtOrDefault(vAccount.a_btSlotIndex)))
            a_bNewSkillCheckAtOnce = a_bHasNewSKILL = true;
        else
            a_bHasNewSKILL = a_bHasNewSKILL || vCharacter.CheckNewSkill();
    }
}
