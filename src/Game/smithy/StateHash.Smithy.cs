namespace Orvane.Game;

public partial struct StateHash
{
    /// <summary>
    /// What the guild adds to growth. Its owner may change that at any time, and the week's end does.
    /// </summary>
    public void AddGrowthBonus()
    {
        Add(Account.a_vGuildPersonalInfo.a_iLastWeekRanking);
        Add(Account.a_vGuild != null);
        foreach (var vSkill in Account.a_vGuild?.a_vSKILLs ?? [])
            Add(vSkill.a_btLevel);
    }
}
