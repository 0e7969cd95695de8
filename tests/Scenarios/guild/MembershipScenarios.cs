using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>Who joins a guild, or has to leave it, sees at once what that opens and closes.</summary>
public sealed class MembershipScenarios : IDisposable
{
    private readonly Scenario scenario = new(setup: new() { Timetable = true });

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_new_member_finds_the_way_to_the_plunder_and_his_guild_in_the_open_chat()
    {
        var (master, guest) = (Enter("Bo", "Nightjar"), Enter("Ada"));
        scenario.AdvanceTo(18);
        master.WaitFor(() => master.CanTap("plunder"));
        Assert.False(guest.CanTap("plunder"));
        Join(guest, master);
        guest.WaitFor(() => guest.CanTap("plunder"));
        guest.Tap("chat");
        guest.WaitFor(() => guest.CanTap("guildTab"));
    }

    [Fact]
    public void The_chat_that_is_open_while_he_joins_offers_the_guild_too()
    {
        var (master, guest) = (Enter("Bo", "Nightjar"), Enter("Ada"));
        guest.Tap("chat");
        Join(guest, master);
        guest.WaitFor(() => guest.CanTap("guildTab"));
    }

    [Fact]
    public void Who_was_expelled_is_offered_no_plunder()
    {
        var (master, member) = (Enter("Bo", "Nightjar"), Enter("Ada", "Nightjar"));
        scenario.AdvanceTo(18);
        member.WaitFor(() => member.CanTap("plunder"));
        var (guild, serial) = (member.Account.a_vGuildPersonalInfo.a_iGuildNo, member.Account.a_lSerialNO);
        master.Ask(() => master.Account.Start(
            master.Account.DoAPI_GUILD_SAVE_MEMBER(GuildMemberAction.Remove, guild, serial, 0, 0, null)));
        member.WaitFor(() => member.Account.a_vGuild == null, 1200);
        member.WaitFor(() => !member.CanTap("plunder"));
        member.Answer("text_key_guild_expelled", "text_key_ui_ok");
    }

    private static void Join(Player guest, Player member)
    {
        int guild = member.Account.a_vGuildPersonalInfo.a_iGuildNo;
        guest.Ask(() => guest.Account.Start(guest.Account.DoAPI_GUILD_SAVE_INVITE(GuildInviteAction.Ask, guild, null)));
        guest.WaitFor(() => guest.Account.a_vGuild != null && guest.IsOnline(GROUP_TYPE.CHAT_GUILD), 1200);
    }

    private Player Enter(string name, string? guild = null)
    {
        var player = scenario.StartInTown(name, 30, prepare: (hero, _) =>
        {
            if (guild != null)
                Guilds.Admit(hero.Service, hero.Account, guild);
        });
        player.WaitFor(() => player.IsOnline(guild == null ? GROUP_TYPE.CHAT_CHANNEL : GROUP_TYPE.CHAT_GUILD));
        return player;
    }
}
