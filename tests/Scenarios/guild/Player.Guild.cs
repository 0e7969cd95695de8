using Orvane.Service;

namespace Orvane.Scenarios;

// Methods for guild members. Those that change something send the same request as a button of the guild hall, but the
// player can be on any screen.
public partial class Player
{
    public int GuildId => Account.a_vGuildPersonalInfo.a_iGuildNo;

    public bool IsInGuild => Account.a_vGuild != null;

    public KQ_GuildMemberPositionType GuildPosition => Account.a_vGuildPersonalInfo.a_ePosition;

    /// <summary>Keeps the help page from opening on the first visit to the guild hall.</summary>
    public Player SkipGuildHelp()
    {
        InGame(() => KQ_ResMGR.a_inst.a_CheckGuildExplanation = true);
        return this;
    }

    /// <summary>
    /// Opens the guild hall with its button in town. The help page of the first visit doesn't appear.
    /// </summary>
    public Player OpenGuildHall()
    {
        SkipGuildHelp();
        TapSideButton("guild");
        WaitForScene(KQ_Constant.m_strSceneGuild);
        WaitFor(() =>
            KQ_GuildUI.Current!.a_vCurrView.Exists()
            && (Account.a_vGuild == null || IsConnectedTo(GROUP_TYPE.CHAT_GUILD))
        );
        return WaitUntilIdle();
    }

    /// <summary>Opens the guild hall in town with the button for the guild war, which leads to its tab.</summary>
    public Player OpenWarTab()
    {
        SkipGuildHelp();
        TapSideButton("territory");
        WaitForScene(KQ_Constant.m_strSceneGuild).WaitForText("Snows of Valour");
        return WaitUntilIdle();
    }

    /// <summary>Opens the tab with the join requests, which is part of the guild's settings.</summary>
    public void OpenJoinRequests()
    {
        WaitUntilIdle().Tap("manage");
        WaitUntilIdle().Tap("requestsTab");
    }

    /// <summary>Asks the member's guild to accept this player. An open guild does so at once.</summary>
    public void AskToJoinGuildOf(Player member) => SendJoinRequest(GuildInviteAction.Ask, member.GuildId);

    public void CancelJoinRequest(Player member) => SendJoinRequest(GuildInviteAction.Refuse, member.GuildId);

    /// <summary>Gives a member another position, and waits until the member's game knows it.</summary>
    public void AppointInGuild(Player member, KQ_GuildMemberPositionType position)
    {
        ChangeGuild(GuildMemberAction.Appoint, member.Account.a_lSerialNO, position);
        member.WaitFor(() => member.GuildPosition == position);
    }

    /// <summary>
    /// Removes a member from the guild, and waits until the member's game knows it. Members who remove themselves leave
    /// the guild.
    /// </summary>
    public void RemoveFromGuild(Player member)
    {
        ChangeGuild(GuildMemberAction.Remove, member.Account.a_lSerialNO);
        member.WaitFor(() => !member.IsInGuild, frames: 1200);
    }

    /// <summary>Raises the guild's skill for armour by one level.</summary>
    public void LevelUpArmourcraft() =>
        ChangeGuild(GuildMemberAction.RaiseSkill, Account.a_lSerialNO, skill: KQ_GuildSkillKind.ArmorBuff);

    /// <summary>Sends a request that changes the guild or one of its members.</summary>
    public void ChangeGuild(
        GuildMemberAction action,
        long memberAccount,
        KQ_GuildMemberPositionType position = KQ_GuildMemberPositionType.member,
        KQ_GuildSkillKind skill = 0
    )
    {
        WaitUntilIdle();
        Account.Start(
            Account.DoAPI_GUILD_SAVE_MEMBER(action, GuildId, memberAccount, (byte)position, (int)skill, vResult: null)
        );
    }

    /// <summary>Opens the form for a new post on the guild board, and fills it in. The post is not sent yet.</summary>
    public void WritePost(string title)
    {
        WaitUntilIdle().Tap("write");
        WaitUntilIdle().Type(title);
        Press(Key.Enter);
        Type("By the old gate.");
    }

    /// <summary>Returns the titles on the open page of the guild board, from top to bottom.</summary>
    public string[] ListedPosts =>
        [.. Widget("posts").FindAll<KQ_GuildNoticeItemCtrl>().Select(row => row.a_vNoticeDATA.a_strTitle)];

    private void SendJoinRequest(GuildInviteAction action, int guild)
    {
        WaitUntilIdle();
        Account.Start(Account.DoAPI_GUILD_SAVE_INVITE(action, guild, vResult: null));
    }
}

public sealed partial class Scenario
{
    /// <summary>
    /// Starts a player in the town who is a member of this guild. If there is no such guild yet, the player is its
    /// master.
    /// </summary>
    public Player StartGuildMember(string nickname, string guild, int level = 30, Action<Hero, Ledger>? prepare = null)
    {
        var player = StartInTown(nickname, level, prepare: (hero, ledger) =>
        {
            Guilds.JoinOrCreate(hero.Service, hero.Account, guild);
            prepare?.Invoke(hero, ledger);
        });
        player.WaitFor(() => player.IsConnectedTo(GROUP_TYPE.CHAT_GUILD));
        return player;
    }

    /// <summary>
    /// Disconnects the chat of the player's guild, and waits until the game has connected and loaded the guild again.
    /// </summary>
    public void ReconnectGuildChat(Player player)
    {
        var oldGuild = player.Account.a_vGuild;
        Disconnect(player, GROUP_TYPE.CHAT_GUILD);
        player.WaitFor(() => !player.IsConnectedTo(GROUP_TYPE.CHAT_GUILD));
        player.WaitFor(() => player.IsConnectedTo(GROUP_TYPE.CHAT_GUILD) && player.Account.a_vGuild != oldGuild);
        player.WaitUntilIdle().Wait(1);
    }

    /// <summary>Changes the settings of all guilds, so that players have to ask before they can join.</summary>
    public void RequireJoinRequests() =>
        InService(service => service.Db.Execute($"UPDATE guild SET recruit_type = {KQ_GuildRecruitType.request}"));
}
