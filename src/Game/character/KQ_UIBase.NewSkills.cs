namespace Orvane.Game;

// The mark on the skill menu, which tells the player that the hero can learn or level up a skill.
public partial class KQ_UIBase
{
    /// <summary>Hides the mark on the skill menu. Called when the player has selected another hero.</summary>
    public static void HideNewSkillMark()
    {
        a_bNewSkillCheckAtOnce = false;
        a_bHasNewSKILL = false;
    }

    /// <summary>
    /// Shows the mark on the skill menu if the selected hero can learn or level up a skill. The mark stays until the
    /// player has opened the skill screen.
    /// </summary>
    public void SkillNewCheck()
    {
        var vAccount = Account;
        if (vAccount.GetCharacterDB() is not { } vHero)
            return;

        var iLevelAtLastVisit = KQ_ResMGR.a_inst.a_iClassLevel.ElementAtOrDefault(vAccount.a_btSlotIndex);
        var bHasNewSinceLastVisit = vHero.CheckNewSkillAtOnce(iLevelAtLastVisit);

        // The results of a sweep read this. They only point out skills that are new since the last visit.
        if (bHasNewSinceLastVisit)
            a_bNewSkillCheckAtOnce = true;

        // The menu reads this. It also has a mark for skills that were possible at the last visit.
        a_bHasNewSKILL = a_bHasNewSKILL || bHasNewSinceLastVisit || vHero.CheckNewSkill();
    }
}
