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

        // The hero's level when the player opened the skill screen the last time.
        var iSeenLevel = KQ_ResMGR.a_inst.a_iClassLevel.ElementAtOrDefault(vAccount.a_btSlotIndex);
        var bHasNewSinceThen = vHero.CheckNewSkillAtOnce(iSeenLevel);
        if (bHasNewSinceThen)
        {
            // The first flag lets the results of a sweep point out new skills. The second one shows the mark, also for
            // skills that were possible before.
            a_bNewSkillCheckAtOnce = true;
            a_bHasNewSKILL = true;
        }
        else if (!a_bHasNewSKILL)
        {
            a_bHasNewSKILL = vHero.CheckNewSkill();
        }
    }
}
