using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>Side panel with the friends whom the player can invite to their guild.</summary>
public class KQ_GuildInviteMgrCtrl : KQ_SimpleComp
{
    [Needed]
    public GuildList m_vList = null!;

    public void ResetCTRL()
    {
        Owner.SetActive(true);
        m_vList.Clear();
        StartRequest(Account.DoAPI_GUILD_LOAD_INVITE_FRIEND(CreateEventDelegate(this, nameof(OnUserResponse))));
    }

    public void OnUserResponse(KQ_GuildUserDATA[] vFriends) =>
        m_vList.Show(
            KQ_GuildPlayerListItemCtrl.Template,
            vFriends,
            (KQ_GuildPlayerListItemCtrl vRow, KQ_GuildUserDATA vFriend) =>
                vRow.ResetITEM(KQ_GuildPlayerListItemType.Invite, OwnGuildNo, vFriend, bAuthority: false)
        );
}

/// <summary>
/// Side panel for players without a guild. It lists the guilds that the player has asked to join, and lets them
/// withdraw each request.
/// </summary>
public class KQ_GuildSignupRequestMgrCtrl : KQ_SimpleComp
{
    [Needed]
    public GuildList m_vList = null!;

    /// <summary>Opens the panel and loads the requests.</summary>
    public void Open(KQ_GuildBaseView? vParentView)
    {
        Owner.SetActive(true);
        m_vList.Clear();
        StartRequest(
            Account.DoAPI_GUILD_LOAD_INVITE(
                CreateEventDelegate(this, nameof(OnSignupRequestResponse), null, vParentView)
            )
        );
    }

    public void OnSignupRequestResponse(KQ_GuildListDATA[] vGuilds, KQ_GuildBaseView vParentView) =>
        m_vList.Show(KQ_Constant.m_strGuildListItem, vGuilds, (KQ_GuildListItemCtrl vRow, KQ_GuildListDATA vGuild) =>
        {
            vRow.a_vGuildData = vGuild;
            vRow.ResetITEM(KQ_GuildListItemType.RequestCancel, vGuild.a_iGuildNo, vParentView, vSelectDelegate: null);
        });

    /// <summary>
    /// Closes the panel and loads the guilds on the search tab again, because a guild whose request was withdrawn is
    /// recommended again.
    /// </summary>
    public void DoClose()
    {
        Owner.SetActive(false);
        KQ_GuildUI.Current?.ShownSearchTab?.OnListRefresh();
    }
}
