using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>The friends whom a member can invite.</summary>
public class KQ_GuildInviteMgrCtrl : KQ_SimpleComp
{
    [Needed]
    public GuildList m_vList = null!;

    public void ResetCTRL()
    {
        Owner.SetActive(true);
        m_vList.Clear();
        Request(Account.DoAPI_GUILD_LOAD_INVITE_FRIEND(CreateEventDelegate(this, nameof(OnUserResponse))));
    }

    public void OnUserResponse(KQ_GuildUserDATA[] vFriends) =>
        m_vList.Show(
            KQ_GuildPlayerListItemCtrl.Template,
            vFriends,
            (KQ_GuildPlayerListItemCtrl vRow, KQ_GuildUserDATA vFriend) =>
                vRow.ResetITEM(KQ_GuildPlayerListItemType.Invite, OwnGuildNo, vFriend, false)
        );
}

/// <summary>The requests that a player without a guild has sent and can take back.</summary>
public class KQ_GuildSignupRequestMgrCtrl : KQ_SimpleComp
{
    [Needed]
    public GuildList m_vList = null!;

    public void Open(KQ_GuildBaseView? vParentView)
    {
        Owner.SetActive(true);
        m_vList.Clear();
        Request(
            Account.DoAPI_GUILD_LOAD_INVITE(
                CreateEventDelegate(this, nameof(OnSignupRequestResponse), null, vParentView)
            )
        );
    }

    public void OnSignupRequestResponse(KQ_GuildListDATA[] vGuilds, KQ_GuildBaseView vParentView) =>
        m_vList.Show(KQ_Constant.m_strGuildListItem, vGuilds, (KQ_GuildListItemCtrl vRow, KQ_GuildListDATA vGuild) =>
        {
            vRow.a_vGuildData = vGuild;
            vRow.ResetITEM(KQ_GuildListItemType.RequestCancel, vGuild.a_iGuildNo, vParentView, null);
        });

    /// <summary>A guild that he no longer asks is recommended again.</summary>
    public void DoClose()
    {
        Owner.SetActive(false);
        (KQ_GuildUI.Current?.a_vCurrView.OrNull()?.a_vCurrInnerFrame as KQ_GuildSearchInnerFrame)?.OnListRefresh();
    }
}
