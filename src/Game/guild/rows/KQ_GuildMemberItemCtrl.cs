using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>A member of the own guild: in its list, in a ranking of the wars, or in a place of the formation.</summary>
public class KQ_GuildMemberItemCtrl : GuildPlayerRow
{
    private const float RoomForRank = 70;
    private const byte NoSlot = 255;

    /// <summary>Portrait, name, level and position, which a rank moves aside.</summary>
    [Needed]
    public SceneObject m_vWho = null!;

    /// <summary>Last login, tier and points.</summary>
    [Needed]
    public SceneObject m_vStanding = null!;

    [Needed]
    public Label m_vHonor = null!,
        m_vTier = null!,
        m_vRanking = null!;

    [Needed]
    public Sprite m_vMedal = null!,
        m_vPointIcon = null!;

    [Needed]
    public TouchArea m_vCollider = null!;

    [Needed]
    public SceneObject m_vDetailButton = null!,
        m_vSucceedOwnerBtn = null!;

    /// <summary>What a taken place of the formation shows, and what a free one does.</summary>
    [Needed]
    public SceneObject[] m_vTerritorySlotActive = [];

    private (byte GameDB, long AccountNo, string Name) m_vPlayer = (0, 0, "");
    private KQ_Guild? m_vGuild;
    private KQ_GuildMember? m_vGuildMember;
    private Callback? m_vReactionDelegate;
    private bool m_bMovedAside;

    public KQ_GuildMember? a_vGuildMember => m_vGuildMember;

    [NotContent]
    public int a_iTerritorySlotIndex { get; set; } = NoSlot;

    /// <param name="vReaction">Runs at a tap; without one the row is only read.</param>
    public void ResetITEM(KQ_GuildMember vMember, KQ_Guild? vGuild, Callback? vReaction)
    {
        (m_vGuildMember, m_vGuild, m_vReactionDelegate) = (vMember, vGuild, vReaction);
        ShowMember(
            (vMember.a_btGameDB, vMember.a_lMemberID, vMember.a_strMemberName),
            vMember.a_eClassID,
            vMember.a_lExp,
            0
        );
        ShowStanding(vMember.a_iLoginTime, vMember.a_eMemberPosition, vMember.a_iHonor);
        m_vCollider.Enabled = vReaction != null;
        m_vDetailButton.SetActive(vReaction != null);
    }

    public void ResetITEM(KQ_GuildTerriRankMemberData vEntry, KQ_Guild? vGuild)
    {
        (m_vGuildMember, m_vGuild, m_vCollider.Enabled) = (null, vGuild, false);
        ShowMember(
            (vEntry.a_btGameDB, vEntry.a_lAccNo, vEntry.a_strNickName),
            vEntry.a_eClassType,
            vEntry.a_lExp,
            vEntry.a_iRanking
        );
        ShowStanding(vEntry.a_iLoginTime, vEntry.a_eMemberPosition, vEntry.a_iHonor);
        ResetPointIcon(KQ_GuildWarState.Territory, vEntry.a_iTerriPoint);
    }

    /// <summary>For a place of the formation, where the hero's rating stands in place of the position.</summary>
    public void ResetITEM(KQ_GuildMember vMember, KQ_CharacterDB vRecord)
    {
        (m_vGuildMember, m_vCollider.Enabled) = (vMember, false);
        ShowMember((0, vMember.a_lMemberID, vMember.a_strMemberName), vMember.a_eClassID, vMember.a_lExp, 0);
        OnActiveSlot(true);
        if (vRecord.a_vAverageRating is { } vRating)
        {
            ResetFormatKEY(
                m_vPosition,
                "text_key_format_rating_level_incolor",
                KQ_ResMGR.GetRatingColorHex((KQ_ItemGradeType)vRating.a_iRatingCode),
                new LocalizedText(vRating.a_strRatingKEY),
                vRating.a_iRatingLevel
            );
        }
    }

    public void ResetPointIcon(KQ_GuildWarState eState, int iPoints)
    {
        ResetWealth(m_vHonor, iPoints);
        if (eState != KQ_GuildWarState.Nothing)
            m_vPointIcon.SpriteName = eState == KQ_GuildWarState.Territory ? "point_territory" : "point_plunder";
    }

    public void OnClickITEM() => ExecDelegate(m_vReactionDelegate);

    public void OnMemberDetailInfo() => OpenProfile(m_vPlayer.GameDB, m_vPlayer.AccountNo, m_vPlayer.Name, m_vGuild);

    public void OnClickSucceedOwner() =>
        AskToConfirm(
            new Callback(new Succession(m_vPlayer.AccountNo), nameof(Succession.SendChangeAPI)),
            "text_key_ui_format_ask_guild_succeed_owner",
            m_vGuild?.a_strGuildName ?? ""
        );

    public void OnClickActiveSlot()
    {
        if (KQ_GuildUI.Current?.m_vGuildTerritoryInviteCTRL.OrNull() is not { } vPicker)
            return;

        vPicker.Owner.SetActive(true);
        vPicker.ResetCTRL(this, a_iTerritorySlotIndex);
    }

    public void OnClickInActiveSlot() => OnActiveSlot(false);

    public void OnActiveSlot(bool bTaken)
    {
        m_vTerritorySlotActive.ShowOnly(bTaken ? 0 : 1);
        m_vWho.SetActive(bTaken);
        m_vCollider.Enabled = !bTaken;
        m_vStanding.SetActive(false);
        m_vDetailButton.SetActive(false);
        if (bTaken)
            return;

        m_vGuildMember = null;
        var vFormation = KQ_GuildUI.Current?.m_vGuildTerritoryMemberPopupCtrl.OrNull();
        vFormation?.ClearSelectBotData(a_iTerritorySlotIndex);
        vFormation?.ClearBot(a_iTerritorySlotIndex);
    }

    /// <param name="iRank">0 outside a ranking.</param>
    private void ShowMember(
        (byte GameDB, long AccountNo, string Name) vPlayer,
        KQ_ClassType eClass,
        long lEXP,
        int iRank
    )
    {
        // The service has the hero as he was last saved.
        if (vPlayer.AccountNo == Account.a_lSerialNO && Account.GetCharacterDB() is { a_vClassData: { } vClass } vOwn)
            (eClass, lEXP) = ((KQ_ClassType)vClass.a_iID, vOwn.a_lEXP);
        m_vPlayer = vPlayer;
        ShowHero(vPlayer.Name, eClass, lEXP);
        KQ_GuildListItemCtrl.ShowRank(iRank, m_vMedal, m_vRanking);
        if (m_bMovedAside != iRank > 0)
            m_vWho.LocalPosition += new Vector3((m_bMovedAside = iRank > 0) ? RoomForRank : -RoomForRank, 0, 0);
    }

    private void ShowStanding(int iSecondsAway, KQ_GuildMemberPositionType ePosition, int iHonor)
    {
        ResetMemberInfoLabel(ePosition, iHonor);
        ResetLoginTime(iSecondsAway, ePosition);
    }

    private void ResetMemberInfoLabel(KQ_GuildMemberPositionType ePosition, int iHonor)
    {
        ShowPosition(ePosition);
        ResetWealth(m_vHonor, iHonor);
        ResetFormatKEY(m_vTier, PlainFormatKey, KQ_GuildChartDataMgr.TierOf(iHonor));
    }

    private void ResetLoginTime(int iSecondsAway, KQ_GuildMemberPositionType ePosition)
    {
        ShowLastLogin(iSecondsAway);
        m_vSucceedOwnerBtn.SetActive(
            ePosition == KQ_GuildMemberPositionType.owner && iSecondsAway >= KQ_GuildMember.SecondsToSuccession
        );
    }

    // Apart from the row, which a notice may rebuild while the question is open.
    private sealed record Succession(long AbsentOwner)
    {
        public void SendChangeAPI() =>
            Request(
                Account.DoAPI_GUILD_SAVE_MEMBER(
                    GuildMemberAction.Succeed,
                    OwnGuildNo,
                    Account.a_lSerialNO,
                    (byte)KQ_GuildMemberPositionType.owner,
                    0,
                    new Callback(this, nameof(OnMandateResponse))
                )
            );

        public void OnMandateResponse() =>
            KQ_GuildUI.SendCS_GUILD_REQ(
                KQ_GuildCSAction.position,
                AbsentOwner,
                (int)KQ_GuildMemberPositionType.owner,
                Account.a_strNickName
            );
    }
}
