using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>Base of the rows of the guild screen that show a player. A click can open the player's profile.</summary>
public abstract class GuildPlayerRow : KQ_SimpleComp
{
    [Needed]
    public Sprite m_vClassIcon = null!;

    [Needed]
    public Label m_vName = null!,
        m_vLevel = null!;
    public Label? m_vPosition,
        m_vLoginTime;

    protected void ResetClassICON(KQ_ClassType eClass) =>
        m_vClassIcon.SpriteName = eClass == KQ_ClassType.none ? "menu_friend" : KQ_UIBase.GetClassSprite(eClass);

    protected void ShowHero(string strName, KQ_ClassType eClass, long lEXP) =>
        ShowPlayer(m_vClassIcon, m_vLevel, m_vName, eClass, KQ_LevelData.LevelOf(lEXP), strName);

    /// <summary>
    /// Shows the player's position in the guild, in a colour that makes owners and officers stand out.
    /// </summary>
    protected void ShowPosition(KQ_GuildMemberPositionType ePosition)
    {
        var vPosition = KQ_GuildChartDataMgr.m_dicGuildPositionDATA.GetValueOrDefault(ePosition);
        var strColour = ePosition switch
        {
            KQ_GuildMemberPositionType.owner => "accent",
            KQ_GuildMemberPositionType.member => "text2",
            _ => "info",
        };

        ResetFormatKEY(m_vPosition, vPosition?.a_strPositionNameKey);
        m_vPosition.OrNull()?.Colour = Theme.Colours[strColour];
    }

    protected void ShowLastLogin(int iSeconds) => TextFormatter.ShowLastLogin(m_vLoginTime, iSeconds);

    /// <summary>Loads a player's hero and then opens their profile.</summary>
    protected static void OpenProfile(byte btGameDB, long lAccountNo, string strName, KQ_Guild? vGuild)
    {
        var bIsKnown = btGameDB != 0 && lAccountNo != 0;
        if (!bIsKnown)
            return;

        // The list may be rebuilt before the reply comes. So the reply goes to a separate object and not to this row,
        // which may be destroyed by then.
        var vProfile = new RequestedProfile(lAccountNo, strName, vGuild);
        StartRequest(
            Account.DoAPI_GUILD_LOAD_USERINFO(
                btGameDB,
                lAccountNo,
                new Callback(vProfile, nameof(RequestedProfile.OnUserDetailInfoResponse))
            )
        );
    }

    /// <summary>A player whose profile is shown as soon as their hero has been loaded.</summary>
    private sealed record RequestedProfile(long AccountNo, string Name, KQ_Guild? Guild)
    {
        /// <summary>Shows the loaded hero on the guild screen, unless the player has left that screen.</summary>
        public void OnUserDetailInfoResponse(
            long lEXP,
            KQ_ClassType eClass,
            KQ_GearItem?[] vGEARs,
            KQ_CharSkillBase[] vSKILLs,
            KQ_CostumeItem?[]? vCOSTUMEs,
            KQ_AncientForce[]? vANCIENTs,
            KQ_GearSetType eGearSet
        )
        {
            if (KQ_GuildUI.Current is not { } vScreen)
                return;

            vScreen.DoUserInfomationBEGIN(
                AccountNo,
                lEXP,
                eGearSet,
                eClass,
                vGEARs,
                vSKILLs,
                vCOSTUMEs,
                vANCIENTs,
                Name,
                strGuildName: Guild?.a_strGuildName ?? "",
                iGuildSymbolID: Guild?.a_iSymbolID ?? KQ_GuildListBase.NoSymbol
            );

            // The popup with the state of the guild war would cover the profile.
            vScreen.DestroyUI(vScreen.a_vGuildWarStatePopupCtrl?.Owner);
        }
    }
}

/// <summary>Row for a member of any guild in the popup with that guild's details. It has no buttons.</summary>
public class KQ_GuildMemberItem2Ctrl : GuildPlayerRow
{
    public void ResetITEM(KQ_GuildMember vMember)
    {
        ShowHero(vMember.a_strMemberName, vMember.a_eClassID, vMember.a_lExp);
        ShowPosition(vMember.a_eMemberPosition);
        ShowLastLogin(vMember.a_iLoginTime);
    }
}

/// <summary>
/// Row for a player who has asked to join the guild, or for a friend who can be invited. The row disappears when the
/// player has been accepted, refused or invited.
/// </summary>
public class KQ_GuildPlayerListItemCtrl : GuildPlayerRow
{
    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/UI/Guild/ui_guild_playerlist_item";

    private const float AlphaWithoutAuthority = 0.4f;

    [Needed]
    public Button m_vAccept = null!,
        m_vRefuse = null!,
        m_vInvite = null!;

    private KQ_GuildUserDATA m_vUserDATA = new();
    private int m_iGuildNo;
    private bool m_bAuthority;

    /// <summary>Fills the row and shows the buttons for its kind.</summary>
    /// <param name="bAuthority">True if the player may accept and refuse join requests.</param>
    public void ResetITEM(KQ_GuildPlayerListItemType eType, int iGuildNo, KQ_GuildUserDATA vUser, bool bAuthority)
    {
        m_iGuildNo = iGuildNo;
        m_vUserDATA = vUser;
        m_bAuthority = bAuthority;
        ResetButton(eType);
        ResetUserLABEL();
    }

    public void OnAccept() => ReplyToJoinRequest(GuildInviteAction.Accept, nameof(ListedPlayer.OnUserRequestResponse));

    public void OnRefuse() =>
        ReplyToJoinRequest(GuildInviteAction.Refuse, nameof(ListedPlayer.DoAPI_GUILD_SAVE_INVITE_REULST));

    /// <summary>Tells the player that their position does not allow them to accept or refuse join requests.</summary>
    public void OnImpossible() => ShowBriefMessage("text_key_have_none_authority");

    /// <summary>Invites the listed friend, if their hero has the level that the guild requires.</summary>
    public void OnInvite()
    {
        var iRequiredLevel = KQ_GuildChartDataMgr.RequiredLevelAt(Account.a_vGuild?.a_btGuildRecruitLevel ?? 0);
        var iLevel = KQ_LevelData.LevelOf(m_vUserDATA.a_lExp);
        if (iLevel < iRequiredLevel)
        {
            ShowBriefMessage("text_key_ui_guild_join_condition_002", m_vUserDATA.a_strUserName, iRequiredLevel);
            return;
        }

        SendInviteAction(GuildInviteAction.Invite, nameof(ListedPlayer.OnFriendInviteResponse));
    }

    public void OnUserInfomation() =>
        OpenProfile(m_vUserDATA.a_btGameDB, m_vUserDATA.a_lUserNo, m_vUserDATA.a_strUserName, vGuild: null);

    private void ResetButton(KQ_GuildPlayerListItemType eType)
    {
        m_vInvite.Owner.SetActive(eType == KQ_GuildPlayerListItemType.Invite);
        foreach (var vButton in (ReadOnlySpan<Button>)[m_vAccept, m_vRefuse])
        {
            vButton.Owner.SetActive(eType == KQ_GuildPlayerListItemType.Request_mgr);
            vButton.Owner.Get<Widget>()!.Alpha = m_bAuthority ? 1 : AlphaWithoutAuthority;
        }
    }

    private void ResetUserLABEL()
    {
        ShowHero(m_vUserDATA.a_strUserName, m_vUserDATA.a_eClassType, m_vUserDATA.a_lExp);
        ShowLastLogin(m_vUserDATA.a_iLoginTime);
    }

    private void ReplyToJoinRequest(GuildInviteAction eAction, string strOnSuccess)
    {
        if (m_bAuthority)
            SendInviteAction(eAction, strOnSuccess);
        else
            OnImpossible();
    }

    /// <param name="strOnSuccess">Method of <see cref="ListedPlayer"/> that runs if the service agrees.</param>
    private void SendInviteAction(GuildInviteAction eAction, string strOnSuccess)
    {
        // The last value of the callback is set to the status in the service's reply.
        var onSuccess = new Callback(new ListedPlayer(this, m_vUserDATA, m_iGuildNo), strOnSuccess, 0);
        StartRequest(Account.DoAPI_GUILD_SAVE_INVITE(eAction, m_vUserDATA.a_lUserNo, m_iGuildNo, onSuccess));
    }

    /// <summary>
    /// Handles the service's reply for one row. The row itself may be gone by then, because a notice to all members can
    /// remove it. All callbacks get the status in the reply.
    /// </summary>
    private sealed record ListedPlayer(KQ_GuildPlayerListItemCtrl Row, KQ_GuildUserDATA Player, int GuildNo)
    {
        /// <summary>Called when the player has become a member. Tells the guild and removes the row.</summary>
        public void OnUserRequestResponse(int iStatus)
        {
            KQ_GuildUI.SendCS_GUILD_REQ(KQ_GuildCSAction.join, Player.a_lUserNo, GuildNo, Player.a_strUserName);
            DestroyObjectOf(Row);
        }

        /// <summary>Handles the result of a refusal: removes the row.</summary>
        public void DoAPI_GUILD_SAVE_INVITE_REULST(int iStatus) => DestroyObjectOf(Row);

        /// <summary>Called when a friend was invited. Removes the row.</summary>
        public void OnFriendInviteResponse(int iStatus)
        {
            ShowToast("text_key_guild_invited", Player.a_strUserName);
            DestroyObjectOf(Row);
        }
    }
}
