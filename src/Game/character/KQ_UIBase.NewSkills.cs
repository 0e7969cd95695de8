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
    /// Notes if the selected hero can learn or level up a skill. Then the top bar marks the button of the skill screen.
    /// </summary>
    public void SkillNewCheck()
    {
        var vAccount = Account;
        if (vAccount.GetCharacterDB() is not { } vHero)
            return;

        if (vHero.CheckNewSkill())
            a_bHasNewSKILL = true;

        // After a sweep, the mark only appears at once for a skill that has become possible since the player last
        // opened the skill screen.
        var iLevelAtLastVisit = KQ_ResMGR.a_inst.a_iClassLevel.ElementAtOrDefault(vAccount.a_btSlotIndex);
        if (vHero.CheckNewSkillAtOnce(iLevelAtLastVisit))
            a_bNewSkillCheckAtOnce = true;
    }
}
