using static Orvane.Game.GuildUiHelper;
using static Orvane.Game.KQ_GuildChartDataMgr;
using Position = Orvane.Game.KQ_GuildMemberPositionType;

namespace Orvane.Game;

/// <summary>
/// Side panel for one member of the player's guild. It promotes, demotes or expels the member, or makes them the owner.
/// </summary>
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

    /// <summary>Opens the panel for a member, or closes it if the member is null.</summary>
    public void ResetCTRL(KQ_GuildMember? vMember)
    {
        Owner.SetActive(vMember != null);
        if (vMember == null)
            return;

        m_vMember = vMember;
        m_vMemberITEM.ResetITEM(vMember, Account.a_vGuild, vReaction: null);
        ResetAuthorityByButtons();
    }

    /// <summary>
    /// Updates the open panel after the members have been loaded again. It closes if its member has left the guild.
    /// </summary>
    public void UpdateMember(KQ_GuildMember[] vMembers)
    {
        if (Owner.Active)
            ResetCTRL(Array.Find(vMembers, vMember => vMember.a_lMemberID == m_vMember.a_lMemberID));
    }

    /// <summary>
    /// Enables the buttons that the player's position allows. Members can only be managed by members with a higher
    /// position.
    /// </summary>
    public void ResetAuthorityByButtons()
    {
        var ePosition = m_vMember.a_eMemberPosition;
        var bIsHigher = OwnPosition > ePosition;
        var bCanAppoint = bIsHigher && HasRight(OwnPosition, KQ_GuildAuthorityType.Position);
        m_vBan.Usable = bIsHigher && HasRight(OwnPosition, KQ_GuildAuthorityType.Ban);
        m_vDemotion.Usable = bCanAppoint && PositionBelow(ePosition) != null;
        m_vPromotion.Usable = bCanAppoint && PositionAbove(ePosition) != null;
        m_vMandate.Owner.SetActive(OwnPosition == Position.owner);
    }

    public void OnPromotion() =>
        Appoint(m_vMember, PositionAbove(m_vMember.a_eMemberPosition), nameof(OnPromotionRepsonse));

    public void OnDemotion() =>
        Appoint(m_vMember, PositionBelow(m_vMember.a_eMemberPosition), nameof(OnDemotionResponse));

    /// <summary>Asks whether to make the member the new owner of the guild.</summary>
    public void OnMandate() =>
        AskAboutLoss(
            CreateEventDelegate(this, nameof(Appoint), m_vMember, Position.owner, nameof(OnMandateResponse)),
            "text_key_guild_ask_hand_over",
            m_vMember.a_strMemberName
        );

    /// <summary>Asks whether to expel the member.</summary>
    public void OnBan() =>
        AskAboutLoss(
            CreateEventDelegate(this, nameof(Expel), m_vMember),
            "text_key_guild_ask_expel",
            m_vMember.a_strMemberName
        );

    public void OnPromotionRepsonse(KQ_GuildMember vMember, Position ePosition) =>
        OnDemotionResponse(vMember, ePosition);

    /// <summary>
    /// Announces the new owner. The player's own position changes when that announcement comes back from the service.
    /// </summary>
    public void OnMandateResponse(KQ_GuildMember vMember, Position ePosition) => OnDemotionResponse(vMember, ePosition);

    /// <summary>Shows the member's new position and tells all members about it. Also runs after a promotion.</summary>
    public void OnDemotionResponse(KQ_GuildMember vMember, Position ePosition)
    {
        vMember.a_eMemberPosition = ePosition;
        UpdateMember([vMember]);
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

    /// <summary>Gives a member a new position. Does nothing if there is no such position.</summary>
    /// <param name="strOnSuccess">Method of this panel that runs after the service has saved the position.</param>
    private void Appoint(KQ_GuildMember vMember, Position? eWanted, string strOnSuccess)
    {
        if (eWanted is not { } ePosition)
            return;

        StartRequest(
            Account.DoAPI_GUILD_SAVE_MEMBER(
                GuildMemberAction.Appoint,
                OwnGuildNo,
                vMember.a_lMemberID,
                (byte)ePosition,
                iSkillID: 0,
                CreateEventDelegate(this, strOnSuccess, vMember, ePosition)
            )
        );
    }

    private void Expel(KQ_GuildMember vMember) =>
        StartRequest(
            Account.DoAPI_GUILD_SAVE_MEMBER(
                GuildMemberAction.Remove,
                OwnGuildNo,
                vMember.a_lMemberID,
                btGrade: 0,
                iSkillID: 0,
                CreateEventDelegate(this, nameof(OnBanResponse), vMember)
            )
        );
}
