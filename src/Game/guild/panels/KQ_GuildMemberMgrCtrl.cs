using static Orvane.Game.GuildUiHelper;
using static Orvane.Game.KQ_GuildChartDataMgr;
using Position = Orvane.Game.KQ_GuildMemberPositionType;

namespace Orvane.Game;

/// <summary>What one member may do to another: promote, demote, expel, or hand him the guild.</summary>
public class KQ_GuildMemberMgrCtrl : KQ_SimpleComp
{
    [Needed]
    public KQ_GuildMemberItemCtrl m_vMemberITEM = null!;

    [Needed]
    public Button m_vBan = null!,
        m_vDemotion = null!,
        m_vPromotion = null!,
        m_vMandate = null!;

    private KQ_GuildMember m_vMember = new();

    public void ResetCTRL(KQ_GuildMember? vMember)
    {
        Owner.SetActive(vMember != null);
        if (vMember == null)
            return;

        m_vMemberITEM.ResetITEM(m_vMember = vMember, Account.a_vGuild, null);
        ResetAuthorityByButtons();
    }

    /// <summary>
    /// The members have been loaded anew: an open panel shows its member as he is now, and closes if he has gone.
    /// </summary>
    public void Follow(KQ_GuildMember[] vMembers)
    {
        if (Owner.Active)
            ResetCTRL(Array.Find(vMembers, vMember => vMember.a_lMemberID == m_vMember.a_lMemberID));
    }

    public void ResetAuthorityByButtons()
    {
        var ePosition = m_vMember.a_eMemberPosition;
        var bChanges = ePosition < OwnPosition && HasRight(OwnPosition, KQ_GuildAuthorityType.Position);
        m_vBan.Usable = ePosition < OwnPosition && HasRight(OwnPosition, KQ_GuildAuthorityType.Ban);
        m_vDemotion.Usable = bChanges && Below(ePosition) != null;
        m_vPromotion.Usable = bChanges && Above(ePosition) != null;
        m_vMandate.Owner.SetActive(OwnPosition == Position.owner);
    }

    public void OnPromotion() => Appoint(m_vMember, Above(m_vMember.a_eMemberPosition), nameof(OnPromotionRepsonse));

    public void OnDemotion() => Appoint(m_vMember, Below(m_vMember.a_eMemberPosition), nameof(OnDemotionResponse));

    public void OnMandate() =>
        AskToConfirm(
            CreateEventDelegate(this, nameof(Appoint), m_vMember, Position.owner, nameof(OnMandateResponse)),
            "text_key_guild_ask_hand_over",
            m_vMember.a_strMemberName
        );

    public void OnBan() =>
        AskToConfirm(
            CreateEventDelegate(this, nameof(Expel), m_vMember),
            "text_key_guild_ask_expel",
            m_vMember.a_strMemberName
        );

    public void OnPromotionRepsonse(KQ_GuildMember vMember, Position ePosition) =>
        OnDemotionResponse(vMember, ePosition);

    /// <summary>The own position changes only with the notice.</summary>
    public void OnMandateResponse(KQ_GuildMember vMember, Position ePosition) => OnDemotionResponse(vMember, ePosition);

    public void OnDemotionResponse(KQ_GuildMember vMember, Position ePosition)
    {
        vMember.a_eMemberPosition = ePosition;
        Follow([vMember]);
        KQ_GuildUI.SendCS_GUILD_REQ(
            KQ_GuildCSAction.position,
            vMember.a_lMemberID,
            (int)ePosition,
            vMember.a_strMemberName
        );
    }

    public void OnBanResponse(KQ_GuildMember vMember)
    {
        KQ_GuildUI.SendCS_GUILD_REQ(KQ_GuildCSAction.KickOut, vMember.a_lMemberID, OwnGuildNo, vMember.a_strMemberName);
        Owner.SetActive(false);
    }

    private void Appoint(KQ_GuildMember vMember, Position? eWanted, string strCompletion)
    {
        if (eWanted is { } ePosition)
        {
            Request(
                Account.DoAPI_GUILD_SAVE_MEMBER(
                    GuildMemberAction.Appoint,
                    OwnGuildNo,
                    vMember.a_lMemberID,
                    (byte)ePosition,
                    0,
                    CreateEventDelegate(this, strCompletion, vMember, ePosition)
                )
            );
        }
    }

    private void Expel(KQ_GuildMember vMember) =>
        Request(
            Account.DoAPI_GUILD_SAVE_MEMBER(
                GuildMemberAction.Remove,
                OwnGuildNo,
                vMember.a_lMemberID,
                0,
                0,
                CreateEventDelegate(this, nameof(OnBanResponse), vMember)
            )
        );
}
