namespace Orvane.Game;

public partial struct StateHash
{
    /// <summary>
    /// Adds everything on which the guild's bonus for level-ups depends. It can change at any time: when the guild
    /// levels up a skill, and at the weekly reset.
    /// </summary>
    public void AddGrowthBonus()
    {
        Add(Account.a_vGuildPersonalInfo.a_iLastWeekRanking);
        Add(Account.a_vGuild != null);
        foreach (var vSkill in Account.a_vGuild?.a_vSKILLs ?? [])
            Add(vSkill.a_btLevel);
    }
}
