using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>What all rows of the guild screen show of a player, and the way to his profile.</summary>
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

    protected void ShowPosition(KQ_GuildMemberPositionType ePosition)
    {
        ResetFormatKEY(
            m_vPosition,
            KQ_GuildChartDataMgr.m_dicGuildPositionDATA.GetValueOrDefault(ePosition)?.a_strPositionNameKey
        );
        m_vPosition
            .OrNull()
            ?.Colour = Theme.Colours[
                ePosition switch
                {
                    KQ_GuildMemberPositionType.owner => "accent",
                    KQ_GuildMemberPositionType.member => "text2",
                    _ => "info",
                }
            ];
    }

    protected void ShowLastLogin(int iSeconds) => TextFormatter.ShowLastLogin(m_vLoginTime, iSeconds);

    // A notice may rebuild the list while the call is out, so the screen is told and not this row.
    protected static void OpenProfile(byte btGameDB, long lAccountNo, string strName, KQ_Guild? vGuild)
    {
        if (btGameDB != 0 && lAccountNo != 0)
        {
            Request(
                Account.DoAPI_GUILD_LOAD_USERINFO(
                    btGameDB,
                    lAccountNo,
                    new Callback(new Wanted(lAccountNo, strName, vGuild), nameof(Wanted.OnUserDetailInfoResponse))
                )
            );
        }
    }

    private sealed record Wanted(long AccountNo, string Name, KQ_Guild? Guild)
    {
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
            KQ_GuildUI.Current?.DoUserInfomationBEGIN(
                AccountNo,
                lEXP,
                eGearSet,
                eClass,
                vGEARs,
                vSKILLs,
                vCOSTUMEs,
                vANCIENTs,
                Name,
                Guild?.a_strGuildName ?? "",
                Guild?.a_iSymbolID ?? -1
            );
            KQ_GuildUI.Current?.DestroyUI(KQ_GuildUI.Current.a_vGuildWarStatePopupCtrl?.Owner);
        }
    }
}

/// <summary>A member of another guild, who can only be looked at.</summary>
public class KQ_GuildMemberItem2Ctrl : GuildPlayerRow
{
    public void ResetITEM(KQ_GuildMember vMember)
    {
        ShowHero(vMember.a_strMemberName, vMember.a_eClassID, vMember.a_lExp);
        ShowPosition(vMember.a_eMemberPosition);
        ShowLastLogin(vMember.a_iLoginTime);
    }
}

/// <summary>A player who has asked to join, or a friend to invite. The row goes once it has been answered.</summary>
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

    /// <param name="bAuthority">The player may answer requests.</param>
    public void ResetITEM(KQ_GuildPlayerListItemType eType, int iGuildNo, KQ_GuildUserDATA vUser, bool bAuthority)
    {
        (m_iGuildNo, m_vUserDATA, m_bAuthority) = (iGuildNo, vUser, bAuthority);
        ResetButton(eType);
        ResetUserLABEL();
    }

    public void OnAccept() => Answer(GuildInviteAction.Accept, nameof(Asked.OnUserRequestResponse));

    public void OnRefuse() => Answer(GuildInviteAction.Refuse, nameof(Asked.DoAPI_GUILD_SAVE_INVITE_REULST));

    public void OnImpossible() => ShowBriefMessage("text_key_have_none_authority");

    public void OnInvite()
    {
        var iLeast = KQ_GuildChartDataMgr.LevelAt(Account.a_vGuild?.a_btGuildRecruitLevel ?? 0);
        if (KQ_LevelData.LevelOf(m_vUserDATA.a_lExp) < iLeast)
            ShowBriefMessage("text_key_ui_guild_join_condition_002", m_vUserDATA.a_strUserName, iLeast);
        else
            Send(GuildInviteAction.Invite, nameof(Asked.OnFriendInviteResponse));
    }

    public void OnUserInfomation() =>
        OpenProfile(m_vUserDATA.a_btGameDB, m_vUserDATA.a_lUserNo, m_vUserDATA.a_strUserName, null);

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

    private void Answer(GuildInviteAction eAction, string strCompletion)
    {
        if (m_bAuthority)
            Send(eAction, strCompletion);
        else
            OnImpossible();
    }

    private void Send(GuildInviteAction eAction, string strCompletion) =>
        Request(
            Account.DoAPI_GUILD_SAVE_INVITE(
                eAction,
                m_vUserDATA.a_lUserNo,
                m_iGuildNo,
                new Callback(new Asked(this, m_vUserDATA, m_iGuildNo), strCompletion, 0)
            )
        );

    // Apart from the row: the notice that a request is answered may come before the answer, and takes the row away.
    private sealed record Asked(KQ_GuildPlayerListItemCtrl Row, KQ_GuildUserDATA Player, int GuildNo)
    {
        public void OnUserRequestResponse(int iStatus)
        {
            KQ_GuildUI.SendCS_GUILD_REQ(KQ_GuildCSAction.join, Player.a_lUserNo, GuildNo, Player.a_strUserName);
            Discard(Row);
        }

        public void DoAPI_GUILD_SAVE_INVITE_REULST(int iStatus) => Discard(Row);

        /// <summary>A friend who had asked already is a member by this.</summary>
        public void OnFriendInviteResponse(int iStatus)
        {
            if (iStatus == NowAMember)
            {
                OnUserRequestResponse(iStatus);
            }
            else
            {
                Toast("text_key_guild_invited", Player.a_strUserName);
                Discard(Row);
            }
        }
    }
}
