using static Orvane.Game.GuildUiHelper;
using static Orvane.Game.KQ_GuildListItemType;
using Part = Orvane.Game.KQ_GuildListItemCtrl.KQ_GameObj;

namespace Orvane.Game;

/// <summary>
/// Row of all lists that show guilds. To fill a row, set the record that belongs to its kind (one of the properties
/// from <see cref="a_vGuildData"/> on), and then call <see cref="ResetITEM"/>.
/// </summary>
public partial class KQ_GuildListItemCtrl : KQ_SimpleComp
{
    /// <summary>Number of ranks that are shown as a medal.</summary>
    private const int MedalCount = 3;
    private const int MaxShownDemotions = 3;

    private const Part Medal = Part.top3_above;
    private const Part RankNumber = Part.top3_below;

    /// <summary>
    /// Parts of the row. The index is a <see cref="KQ_GameObj"/>. Each part that shows a text has a label itself.
    /// </summary>
    [Needed]
    public SceneObject[] m_vItemObjects = [];

    [Needed]
    public TouchArea m_vSelectCollider = null!;

    [Needed]
    public LocalizedLabel m_vInformationCaption = null!;

    /// <summary>Parent of symbol, name and grade. In rankings it moves right by <see cref="m_fRoomForRank"/>.</summary>
    [Needed]
    public SceneObject m_vWho = null!;

    public float m_fRoomForRank = 56;

    private int m_iGuildNo;
    private KQ_GuildListItemType m_eItemType = KQ_GuildListItemType.Count;
    private Callback? m_vSelectDelegate;
    private Vector3? m_vWhoPositionWithoutRank;

    /// <summary>Parts of the row, as indices of <see cref="m_vItemObjects"/>.</summary>
    public enum KQ_GameObj
    {
        top3_above,
        top3_below,
        grade,
        symbol_frame,
        symbol_mark,
        name,
        counter,
        marit,
        btn_request_cancel,
        btn_request,
        btn_impossible,
        btn_joinnow,
        btn_information,
        btn_invite,
        territory_point,
        select_box,
        select_mark,
        plunder_point,
        bronze_team,
        member_label,
        league_icon_master,
        league_icon_bronze,
        demote_count_1,
        demote_count_2,
        demote_count_3,
        count,
    }

    public int a_iGuildNo => m_iGuildNo;

    /// <summary>The guild, for rows in the lists from which a player joins a guild.</summary>
    [NotContent]
    public KQ_GuildListDATA? a_vGuildData { get; set; }

    /// <summary>The guild, for rows in the ranking by honour.</summary>
    [NotContent]
    public KQ_GuildRankingDATA? a_vGuildRankingData { get; set; }

    /// <summary>The guild, for rows in the ranking of the territory war.</summary>
    [NotContent]
    public KQ_GuildTerritoryRankingDATA? a_vGuildTerriRankingData { get; set; }

    /// <summary>The guild, for rows in the lists of the plunder.</summary>
    [NotContent]
    public KQ_GuildPlunderDailyRankData? a_vGuildPlunderDailyRankData { get; set; }

    /// <summary>All guilds of a bronze team, for a row that shows that team.</summary>
    [NotContent]
    public List<KQ_GuildPlunderDailyRankData>? a_vGuildPlunderDailyRankDATAs { get; set; }

    /// <summary>Number of the bronze team as players read it, beginning with 1.</summary>
    private int ShownTeam => KQ_Guild.GetTeam(m_iGuildNo) + 1;

    /// <summary>
    /// Shows ranks 1 to 3 as a medal and lower ranks as a number. Rank 0 means unranked and shows nothing.
    /// </summary>
    public static void ShowRank(int iRank, Sprite vMedal, Label vNumber)
    {
        vMedal.Owner.SetActive(iRank is > 0 and <= MedalCount);
        vNumber.Owner.SetActive(iRank > MedalCount);
        vMedal.SpriteName = $"rank_{Math.Clamp(iRank, 1, MedalCount)}";
        vNumber.SetFormat(PlainFormatKey, iRank);
    }

    public SceneObject? GetActiveOBJ(Part ePart) => m_vItemObjects.At((int)ePart);

    public Label? GetLabel(Part ePart) => GetActiveOBJ(ePart)?.Get<Label>();

    /// <summary>
    /// Fills the row from the record that belongs to its kind. Nothing is shown if that record has not been set.
    /// </summary>
    /// <param name="vSelectDelegate">
    /// Runs when the player clicks a row that can be selected. Its first value is set to this row.
    /// </param>
    public void ResetITEM(
        KQ_GuildListItemType eITEMTYPE,
        int iGuildNo,
        KQ_GuildBaseView? vParentView,
        Callback? vSelectDelegate
    )
    {
        m_eItemType = eITEMTYPE;
        m_iGuildNo = iGuildNo;
        m_vSelectDelegate = vSelectDelegate;
        m_vSelectCollider.Enabled = false;
        ResetParts();

        switch (eITEMTYPE)
        {
            case Basic or Invite or RequestCancel when a_vGuildData is { } vGuild:
                ShowGuildToJoin(vGuild);
                break;
            case GuildRanking when a_vGuildRankingData is { } vRanked:
                ShowHonourRanking(vRanked);
                break;
            case TerriRanking or TerriRankingState when a_vGuildTerriRankingData is { } vRanked:
                ShowTerritoryRanking(vRanked);
                break;
            case PlunderBronze when a_vGuildPlunderDailyRankDATAs != null:
                ShowBronzeTeam();
                break;
            case PlunderMaster or BronzeTeamInfo or PlunderRanking when a_vGuildPlunderDailyRankData is { } vRanked:
                ShowPlunderRanking(vRanked);
                break;
            case < Basic or >= KQ_GuildListItemType.Count:
                DestroyObjectOf(this);
                break;
        }
    }

    /// <summary>Shows how many attackers and defenders of the bronze team are in the plunder.</summary>
    public void ResetBronzeInGameMember(int iAtt, int iDef) =>
        ShowText(Part.member_label, "text_key_ui_format_plunder_member_count", iAtt, iDef);

    /// <summary>Shows whether this row is the selected one.</summary>
    public void OnNotify(bool bSelect) => GetActiveOBJ(Part.select_mark)?.SetActive(bSelect);

    public void OnSelectITEM()
    {
        m_vSelectDelegate?.SetValue(0, this);
        ExecDelegate(m_vSelectDelegate);
    }

    /// <summary>Hides all parts and moves the guild's name back to where it is without a rank.</summary>
    private void ResetParts()
    {
        m_vWhoPositionWithoutRank ??= m_vWho.LocalPosition;
        m_vWho.LocalPosition = m_vWhoPositionWithoutRank.Value;
        foreach (var vPart in m_vItemObjects)
            vPart.SetActive(false);
    }

    /// <summary>Shows a guild that the player can join, that has invited them, or that they have asked.</summary>
    private void ShowGuildToJoin(KQ_GuildListDATA vGuild)
    {
        var iMaxMembers = KQ_GuildChartDataMgr.Basic(KQ_GuildBasicType.MaxinumMember);
        var bIsFull = vGuild.a_iMemberCount >= iMaxMembers;

        ShowGuild(vGuild, iRank: 0);
        ShowText(Part.counter, "text_key_ui_format_val_per_val", vGuild.a_iMemberCount, iMaxMembers);
        if (m_eItemType == Basic)
            ShowLeague(vGuild.a_iTeam);

        ShowParts(ButtonFor(vGuild.a_eGuildRecruitType, bIsFull));
    }

    /// <summary>
    /// Returns the button with which the player joins the guild, asks to join it, withdraws that request, or answers an
    /// invitation.
    /// </summary>
    private Part ButtonFor(KQ_GuildRecruitType eRecruitType, bool bIsFull)
    {
        if (m_eItemType == Invite)
            return Part.btn_invite;
        if (m_eItemType == RequestCancel)
            return Part.btn_request_cancel;
        if (bIsFull)
            return Part.btn_impossible;

        return eRecruitType switch
        {
            KQ_GuildRecruitType.freedom => Part.btn_joinnow,
            KQ_GuildRecruitType.request => Part.btn_request,
            _ => Part.btn_impossible,
        };
    }

    private void ShowHonourRanking(KQ_GuildRankingDATA vGuild)
    {
        ShowGuild(vGuild, vGuild.a_iRank);
        ShowText(Part.marit, "text_key_ui_format_wealth", vGuild.a_iGuildHonor);
        ShowLeague(vGuild.a_iTeam);
        ShowDemotions(vGuild.a_btDemote);
    }

    private void ShowTerritoryRanking(KQ_GuildTerritoryRankingDATA vGuild)
    {
        ShowGuild(vGuild, vGuild.a_iRank);
        ShowText(Part.territory_point, "text_key_ui_format_wealth", vGuild.a_iTerriPoint);

        var bIsOtherGuild = m_iGuildNo != OwnGuildNo;
        var bHasPoints = vGuild.a_iTerriPoint != 0;
        SetSelectable(m_eItemType == TerriRanking && bIsOtherGuild && bHasPoints);
    }

    private void ShowBronzeTeam()
    {
        ShowText(Part.bronze_team, "text_key_format_team", ShownTeam);
        ResetLocalizeKEY(m_vInformationCaption, "text_key_ui_team_information");
        ShowParts(Part.member_label, Part.btn_information);
        SetSelectable(m_iGuildNo != Account.a_vGuild?.a_iMyGuildOrTeamNumber);
    }

    /// <summary>Shows a guild in one of the rankings of the plunder: overall, master league or bronze team.</summary>
    private void ShowPlunderRanking(KQ_GuildPlunderDailyRankData vGuild)
    {
        var iRank = m_eItemType == PlunderRanking ? vGuild.a_iTotalRank : vGuild.a_iLeagueRank;
        ShowGuild(vGuild.a_strGuildName, vGuild.a_iSymbol, vGuild.a_iLevel, iRank);
        ShowText(Part.plunder_point, "text_key_ui_format_wealth", vGuild.a_iPoint);

        switch (m_eItemType)
        {
            case PlunderRanking:
                ShowLeague(vGuild.a_iTeam);
                break;
            case PlunderMaster:
                ShowDemotions(vGuild.a_btDemote);

                // From this list, players choose the guild that they attack.
                SetSelectable(m_iGuildNo != OwnGuildNo);
                break;
            case BronzeTeamInfo:
                // Within a bronze team, also the first three ranks are numbers. Medals are for the whole league.
                m_vItemObjects[(int)Medal].SetActive(false);
                m_vItemObjects[(int)RankNumber].SetActive(true);
                break;
        }
    }

    private void ShowGuild(KQ_GuildListBase vGuild, int iRank)
    {
        var iGrade = KQ_GuildChartDataMgr.GetGrade(vGuild.a_iGuildHonor);
        ShowGuild(vGuild.a_strGuildName, vGuild.a_iSymbolID, iGrade, iRank);
    }

    /// <summary>
    /// Shows the parts that all kinds of rows have: rank, symbol, name, grade and the button for details.
    /// </summary>
    /// <param name="iRank">0 for a row without a rank.</param>
    private void ShowGuild(string strName, int iSymbol, int iGrade, int iRank)
    {
        ShowText(Part.name, PlainFormatKey, strName);
        ShowText(Part.grade, PlainFormatKey, iGrade);
        ShowParts(Part.symbol_frame, Part.symbol_mark, Part.btn_information);

        var vMark = GetActiveOBJ(Part.symbol_mark)!.Get<Sprite>();
        var vFrame = GetActiveOBJ(Part.symbol_frame)!.Get<Sprite>();
        ShowSymbol(iSymbol, [vMark, vFrame]);

        ShowRank(iRank, GetActiveOBJ(Medal)!.Get<Sprite>()!, GetLabel(RankNumber)!);
        MakeRoomForRank();
    }

    /// <summary>Moves symbol, name and grade to the right in rankings, because the rank stands before them.</summary>
    private void MakeRoomForRank()
    {
        var bIsRanking = m_eItemType is not (Basic or Invite or RequestCancel);
        var fRoom = bIsRanking ? m_fRoomForRank : 0;
        m_vWho.LocalPosition = m_vWhoPositionWithoutRank!.Value + new Vector3(fRoom, 0, 0);
    }

    private void ShowLeague(int iTeam)
    {
        var bIsBronze = KQ_Guild.GetLeague(iTeam) == KQ_GuildLeague.Bronze;
        ShowParts(bIsBronze ? Part.league_icon_bronze : Part.league_icon_master);
    }

    /// <summary>
    /// Shows one mark for each time that the guild has come last in the master league. After the third, it has to
    /// leave.
    /// </summary>
    private void ShowDemotions(int iCount)
    {
        for (var i = 0; i < Math.Min(iCount, MaxShownDemotions); i++)
            ShowParts(Part.demote_count_1 + i);
    }

    private void SetSelectable(bool bSelectable)
    {
        m_vSelectCollider.Enabled = bSelectable;
        GetActiveOBJ(Part.select_box)!.SetActive(bSelectable);
    }

    private void ShowText(Part ePart, string strKEY, params object[] vValues)
    {
        ShowParts(ePart);
        ResetFormatKEY(GetLabel(ePart), strKEY, vValues);
    }

    private void ShowParts(params Part[] vParts)
    {
        foreach (var ePart in vParts)
            GetActiveOBJ(ePart)?.SetActive(true);
    }
}
