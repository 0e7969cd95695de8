namespace Orvane.Game;

public partial struct Reading
{
    /// <summary>The player's own guild, and what he is in it.</summary>
    public void Membership()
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
