using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>
/// Row for a member of the player's own guild. It is used in the list of members, in the rankings of the guild wars,
/// and for the places of the formation that defends a territory.
/// </summary>
public class KQ_GuildMemberItemCtrl : GuildPlayerRow
{
    private const float RoomForRank = 70;

    /// <summary>Value of <see cref="a_iTerritorySlotIndex"/> for rows outside the formation.</summary>
    private const byte NoSlot = 255;

    /// <summary>Parent of portrait, name, level and position. It moves right if the row has a rank.</summary>
    [Needed]
    public SceneObject m_vWho = null!;

    /// <summary>Parent of last login, tier and points.</summary>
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

    /// <summary>Places of the formation show one of these. [0] taken, [1] free.</summary>
    [Needed]
    public SceneObject[] m_vTerritorySlotActive = [];

    private (byte GameDB, long AccountNo, string Name) m_vPlayer = (0, 0, "");
    private KQ_Guild? m_vGuild;
    private KQ_GuildMember? m_vGuildMember;
    private Callback? m_vReactionDelegate;
    private bool m_bMovedAside;

    public KQ_GuildMember? a_vGuildMember => m_vGuildMember;

    /// <summary>Index of the place in the formation that this row shows.</summary>
    [NotContent]
    public int a_iTerritorySlotIndex { get; set; } = NoSlot;

    /// <summary>Shows a member in the list of members.</summary>
    /// <param name="vReaction">Runs when the player clicks the row. If null, the row cannot be clicked.</param>
    public void ResetITEM(KQ_GuildMember vMember, KQ_Guild? vGuild, Callback? vReaction)
    {
        m_vGuildMember = vMember;
        m_vGuild = vGuild;
        m_vReactionDelegate = vReaction;
        var vPlayer = (vMember.a_btGameDB, vMember.a_lMemberID, vMember.a_strMemberName);
        ShowMember(vPlayer, vMember.a_eClassID, vMember.a_lExp, iRank: 0);
        ShowStanding(vMember.a_iLoginTime, vMember.a_eMemberPosition, vMember.a_iHonor);

        var bCanBeClicked = vReaction != null;
        m_vCollider.Enabled = bCanBeClicked;
        m_vDetailButton.SetActive(bCanBeClicked);
    }

    /// <summary>Shows a member in a ranking of the territory war.</summary>
    public void ResetITEM(KQ_GuildTerriRankMemberData vEntry, KQ_Guild? vGuild)
    {
        m_vGuildMember = null;
        m_vGuild = vGuild;
        m_vCollider.Enabled = false;
        var vPlayer = (vEntry.a_btGameDB, vEntry.a_lAccNo, vEntry.a_strNickName);
        ShowMember(vPlayer, vEntry.a_eClassType, vEntry.a_lExp, vEntry.a_iRanking);
        ShowStanding(vEntry.a_iLoginTime, vEntry.a_eMemberPosition, vEntry.a_iHonor);
        ResetPointIcon(KQ_GuildWarState.Territory, vEntry.a_iTerriPoint);
    }

    /// <summary>
    /// Shows a member in a place of the guild's formation for the territory war. The rating of their hero replaces
    /// their position in the guild.
    /// </summary>
    public void ResetITEM(KQ_GuildMember vMember, KQ_CharacterDB vRecord)
    {
        m_vGuildMember = vMember;
        m_vCollider.Enabled = false;

        // The game database is only needed to load a profile, and this row does not open one.
        const byte NoGameDB = 0;
        var vPlayer = (NoGameDB, vMember.a_lMemberID, vMember.a_strMemberName);
        ShowMember(vPlayer, vMember.a_eClassID, vMember.a_lExp, iRank: 0);
        ShowAsTaken(true);
        if (vRecord.a_vAverageRating is { } vRating)
            ShowRating(vRating);
    }

    private void ShowRating(KQ_CoreLevelData vRating) =>
        ResetFormatKEY(
            m_vPosition,
            "text_key_format_rating_level_incolor",
            KQ_ResMGR.GetRatingColorHex((KQ_ItemGradeType)vRating.a_iRatingCode),
            new LocalizedText(vRating.a_strRatingKEY),
            vRating.a_iRatingLevel
        );

    /// <summary>Shows points of a guild war instead of the member's honour.</summary>
    public void ResetPointIcon(KQ_GuildWarState eState, int iPoints)
    {
        ResetWealth(m_vHonor, iPoints);
        if (eState != KQ_GuildWarState.Nothing)
            m_vPointIcon.SpriteName = eState == KQ_GuildWarState.Territory ? "point_territory" : "point_plunder";
    }

    public void OnClickITEM() => ExecDelegate(m_vReactionDelegate);

    public void OnMemberDetailInfo() => OpenProfile(m_vPlayer.GameDB, m_vPlayer.AccountNo, m_vPlayer.Name, m_vGuild);

    /// <summary>
    /// Asks whether the player wants to become owner of the guild, whose owner has been away for long.
    /// </summary>
    public void OnClickSucceedOwner()
    {
        var vSuccession = new Succession(m_vPlayer.AccountNo);
        AskToConfirm(
            new Callback(vSuccession, nameof(Succession.SendChangeAPI)),
            "text_key_ui_format_ask_guild_succeed_owner",
            m_vGuild?.a_strGuildName ?? ""
        );
    }

    /// <summary>Opens the list of members from which the player chooses one for this place of the formation.</summary>
    public void OnClickActiveSlot()
    {
        if (KQ_GuildUI.Current?.m_vGuildTerritoryInviteCTRL.OrNull() is not { } vPicker)
            return;

        vPicker.Owner.SetActive(true);
        vPicker.ResetCTRL(this, a_iTerritorySlotIndex);
    }

    /// <summary>Clears this place of the formation.</summary>
    public void OnClickInActiveSlot() => OnActiveSlot(bTaken: false);

    /// <summary>Shows this place of the formation as taken or free. A free place also loses its member.</summary>
    public void OnActiveSlot(bool bTaken)
    {
        ShowAsTaken(bTaken);
        if (!bTaken)
            RemoveFromFormation();
    }

    private void ShowAsTaken(bool bTaken)
    {
        m_vTerritorySlotActive.ShowOnly(bTaken ? 0 : 1);
        m_vWho.SetActive(bTaken);
        m_vCollider.Enabled = !bTaken;
        m_vStanding.SetActive(false);
        m_vDetailButton.SetActive(false);
    }

    private void RemoveFromFormation()
    {
        m_vGuildMember = null;
        var vFormation = KQ_GuildUI.Current?.m_vGuildTerritoryMemberPopupCtrl.OrNull();

        // The formation forgets the member for the next battles, and then frees the slot.
        vFormation?.ClearSelectBotData(a_iTerritorySlotIndex);
        vFormation?.ClearBot(a_iTerritorySlotIndex);
    }

    /// <summary>
    /// Shows the player's hero and rank, and remembers the player for <see cref="OnMemberDetailInfo"/>.
    /// </summary>
    /// <param name="iRank">0 for rows outside a ranking.</param>
    private void ShowMember(
        (byte GameDB, long AccountNo, string Name) vPlayer,
        KQ_ClassType eClass,
        long lEXP,
        int iRank
    )
    {
        m_vPlayer = vPlayer;

        // The service knows the player's own hero only as last saved, so show the hero of this client instead.
        var vHero = vPlayer.AccountNo == Account.a_lSerialNO ? Account.GetCharacterDB() : null;
        if (vHero?.a_vClassData != null)
        {
            eClass = (KQ_ClassType)vHero.a_vClassData.a_iID;
            lEXP = vHero.a_lEXP;
        }

        ShowHero(vPlayer.Name, eClass, lEXP);
        KQ_GuildListItemCtrl.ShowRank(iRank, m_vMedal, m_vRanking);
        MakeRoomForRank(iRank > 0);
    }

    /// <summary>Moves the hero to the right to make room for a rank, or back to the left.</summary>
    private void MakeRoomForRank(bool bHasRank)
    {
        if (bHasRank == m_bMovedAside)
            return;

        m_bMovedAside = bHasRank;
        m_vWho.LocalPosition += new Vector3(bHasRank ? RoomForRank : -RoomForRank, 0, 0);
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

    /// <summary>
    /// Shows when the member was last online. Below an owner who has been away for long, a button lets the player
    /// become owner.
    /// </summary>
    private void ResetLoginTime(int iSecondsAway, KQ_GuildMemberPositionType ePosition)
    {
        ShowLastLogin(iSecondsAway);
        var bIsOwner = ePosition == KQ_GuildMemberPositionType.owner;
        m_vSucceedOwnerBtn.SetActive(bIsOwner && iSecondsAway >= KQ_GuildMember.SecondsToSuccession);
    }

    /// <summary>
    /// Makes the player owner of the guild in place of an absent owner. This is not done by the row, because the row
    /// may be replaced while the question is open.
    /// </summary>
    private sealed record Succession(long AbsentOwner)
    {
        public void SendChangeAPI() =>
            StartRequest(
                Account.DoAPI_GUILD_SAVE_MEMBER(
                    GuildMemberAction.Succeed,
                    OwnGuildNo,
                    Account.a_lSerialNO,
                    btGrade: (byte)KQ_GuildMemberPositionType.owner,
                    iSkillID: 0,
                    new Callback(this, nameof(OnMandateResponse))
                )
            );

        /// <summary>
        /// Tells all members that the guild has a new owner. The notice contains the number of the former owner and the
        /// name of the new one.
        /// </summary>
        public void OnMandateResponse() =>
            KQ_GuildUI.SendCS_GUILD_REQ(
                KQ_GuildCSAction.position,
                lTarget: AbsentOwner,
                iValue: (int)KQ_GuildMemberPositionType.owner,
                strName: Account.a_strNickName
            );
    }
}
