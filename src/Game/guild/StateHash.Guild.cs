namespace Orvane.Game;

public partial struct StateHash
{
    /// <summary>The player's own guild, and what he is in it.</summary>
    public void AddGuildMembership()
    {
        if (Account.a_vGuild is not { } vGuild)
            return;

        Add(Account.a_vGuildPersonalInfo.a_iGuildNo);
        Add(vGuild.a_strGuildName);
        Add(vGuild.a_iSymbolID);
        Add((long)vGuild.a_eLeague);
        Add((long)Account.a_vGuildPersonalInfo.a_ePosition);
    }
}
