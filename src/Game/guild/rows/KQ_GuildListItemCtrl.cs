using static Orvane.Game.GuildUiHelper;
using static Orvane.Game.KQ_GuildListItemType;
using Part = Orvane.Game.KQ_GuildListItemCtrl.KQ_GameObj;

namespace Orvane.Game;

/// <summary>The row of every list of guilds. Set the record that its kind shows, then fill it.</summary>
public partial class KQ_GuildListItemCtrl : KQ_SimpleComp
{
    private const int Medals = 3;
    private const int MostDemotions = 3;

    /// <summary>By <see cref="KQ_GameObj"/>. A part that says something is a label itself.</summary>
    [Needed]
    public SceneObject[] m_vItemObjects = [];

    [Needed]
    public TouchArea m_vSelectCollider = null!;

    [Needed]
    public LocalizedLabel m_vInformationCaption = null!;

    /// <summary>Symbol, name and grade, which a rank moves aside by so much.</summary>
    [Needed]
    public SceneObject m_vWho = null!;

    public float m_fRoomForRank = 56;

    private int m_iGuildNo;
    private KQ_GuildListItemType m_eItemType = KQ_GuildListItemType.Count;
    private Callback? m_vSelectDelegate;
    private Vector3? m_vWhoWithoutRank;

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
        conditions,
        count,
    }

    public int a_iGuildNo => m_iGuildNo;

    [NotContent]
    public KQ_GuildListDATA? a_vGuildData { get; set; }

    [NotContent]
    public KQ_GuildRankingDATA? a_vGuildRankingData { get; set; }

    [NotContent]
    public KQ_GuildTerritoryRankingDATA? a_vGuildTerriRankingData { get; set; }

    [NotContent]
    public KQ_GuildPlunderDailyRankData? a_vGuildPlunderDailyRankData { get; set; }

    /// <summary>The guilds of one bronze team.</summary>
    [NotContent]
    public List<KQ_GuildPlunderDailyRankData>? a_vGuildPlunderDailyRankDATAs { get; set; }

    /// <summary>Players count the teams from 1.</summary>
    private int ShownTeam => KQ_Guild.GetTeam(m_iGuildNo) + 1;

    /// <summary>A medal for the first three, else the number; neither for 0.</summary>
    public static void ShowRank(int iRank, Sprite vMedal, Label vNumber)
    {
        vMedal.Owner.SetActive(iRank is > 0 and <= Medals);
        vNumber.Owner.SetActive(iRank > Medals);
        vMedal.SpriteName = $"rank_{Math.Clamp(iRank, 1, Medals)}";
        vNumber.SetFormat(PlainFormatKey, iRank);
    }

    public SceneObject? GetActiveOBJ(Part ePart) => m_vItemObjects.At((int)ePart);

    public Label? GetLabel(Part ePart) => GetActiveOBJ(ePart)?.Get<Label>();

    /// <param name="vSelectDelegate">Gets this row when it is tapped, in the kinds that can be chosen.</param>
    public void ResetITEM(
        KQ_GuildListItemType eITEMTYPE,
        int iGuildNo,
        KQ_GuildBaseView? vParentView,
        Callback? vSelectDelegate
    )
    {
        (m_eItemType, m_iGuildNo, m_vSelectDelegate, m_vSelectCollider.Enabled) = (
            eITEMTYPE,
            iGuildNo,
            vSelectDelegate,
            false
        );
        m_vWho.LocalPosition = m_vWhoWithoutRank ??= m_vWho.LocalPosition;
        Array.ForEach(m_vItemObjects, vPart => vPart.SetActive(false));
        switch (eITEMTYPE)
        {
            case Basic or Invite or RequestCancel when a_vGuildData is { } vGuild:
                ShowListed(vGuild);
                break;
            case GuildRanking when a_vGuildRankingData is { } vRanked:
                ShowGuild(vRanked, vRanked.a_iRank);
                Write(Part.marit, "text_key_ui_format_wealth", vRanked.a_iGuildHonor);
                ShowLeague(vRanked.a_iTeam);
                ShowDemotions(vRanked.a_btDemote);
                break;
            case TerriRanking or TerriRankingState when a_vGuildTerriRankingData is { } vRanked:
                ShowGuild(vRanked, vRanked.a_iRank);
                Write(Part.territory_point, "text_key_ui_format_wealth", vRanked.a_iTerriPoint);
                Offer(eITEMTYPE == TerriRanking && iGuildNo != OwnGuildNo && vRanked.a_iTerriPoint != 0);
                break;
            case PlunderBronze when a_vGuildPlunderDailyRankDATAs != null:
                Write(Part.bronze_team, "text_key_format_team", ShownTeam);
                ResetLocalizeKEY(m_vInformationCaption, "text_key_ui_team_information");
                Show(Part.member_label, Part.btn_information);
                Offer(iGuildNo != Account.a_vGuild?.a_iMyGuildOrTeamNumber);
                break;
            case PlunderMaster or BronzeTeamInfo or PlunderRanking when a_vGuildPlunderDailyRankData is { } vPlunderer:
                ShowPlunderer(vPlunderer);
                break;
            case < Basic or >= KQ_GuildListItemType.Count:
                Discard(this);
                break;
        }
    }

    public void ResetBronzeInGameMember(int iAtt, int iDef) =>
        Write(Part.member_label, "text_key_ui_format_plunder_member_count", iAtt, iDef);

    public void OnNotify(bool bSelect) => GetActiveOBJ(Part.select_mark)?.SetActive(bSelect);

    public void OnSelectITEM()
    {
        m_vSelectDelegate?.SetValue(0, this);
        ExecDelegate(m_vSelectDelegate);
    }

    private void ShowListed(KQ_GuildListDATA vGuild)
    {
        var iMost = KQ_GuildChartDataMgr.Basic(KQ_GuildBasicType.MaxinumMember);
        ShowGuild(vGuild, 0);
        Write(Part.counter, "text_key_ui_format_val_per_val", vGuild.a_iMemberCount, iMost);
        if (m_eItemType == Invite)
        {
            Write(Part.conditions, "text_key_guild_invites_you");
        }
        else
        {
            Write(
                Part.conditions,
                "text_key_ui_recruit_level",
                KQ_GuildChartDataMgr.LevelAt(vGuild.a_btGuildRecruitLevel)
            );
        }
        if (m_eItemType == Basic)
            ShowLeague(vGuild.a_iTeam);
        Show(
            (m_eItemType, vGuild.a_eGuildRecruitType) switch
            {
                (Invite, _) => Part.btn_invite,
                (RequestCancel, _) => Part.btn_request_cancel,
                _ when vGuild.a_iMemberCount >= iMost => Part.btn_impossible,
                (_, KQ_GuildRecruitType.freedom) => Part.btn_joinnow,
                (_, KQ_GuildRecruitType.request) => Part.btn_request,
                _ => Part.btn_impossible,
            }
        );
    }

    private void ShowPlunderer(KQ_GuildPlunderDailyRankData vGuild)
    {
        var iRank = m_eItemType == PlunderRanking ? vGuild.a_iTotalRank : vGuild.a_iLeagueRank;
        ShowGuild(vGuild.a_strGuildName, vGuild.a_iSymbol, vGuild.a_iLevel, iRank);
        Write(Part.plunder_point, "text_key_ui_format_wealth", vGuild.a_iPoint);
        if (m_eItemType == PlunderRanking)
        {
            ShowLeague(vGuild.a_iTeam);
        }
        else if (m_eItemType == PlunderMaster)
        {
            ShowDemotions(vGuild.a_btDemote);
            Offer(m_iGuildNo != OwnGuildNo);
        }
        else
        {
            // A place within a team earns no medal.
            GetActiveOBJ(Part.top3_above)!.SetActive(false);
            Show(Part.top3_below);
        }
    }

    private void ShowGuild(KQ_GuildListBase vGuild, int iRank) =>
        ShowGuild(
            vGuild.a_strGuildName,
            vGuild.a_iSymbolID,
            KQ_GuildChartDataMgr.GetGrade(vGuild.a_iGuildHonor),
            iRank
        );

    private void ShowGuild(string strName, int iSymbol, int iGrade, int iRank)
    {
        Write(Part.name, PlainFormatKey, strName);
        Write(Part.grade, "text_key_ui_guild_grade", iGrade);
        Show(Part.symbol_frame, Part.symbol_mark, Part.btn_information);
        DrawSymbol(
            iSymbol,
            [GetActiveOBJ(Part.symbol_mark)!.Get<Sprite>(), GetActiveOBJ(Part.symbol_frame)!.Get<Sprite>()]
        );
        ShowRank(iRank, GetActiveOBJ(Part.top3_above)!.Get<Sprite>()!, GetLabel(Part.top3_below)!);
        m_vWho.LocalPosition += new Vector3(m_eItemType >= GuildRanking ? m_fRoomForRank : 0, 0, 0);
    }

    private void ShowLeague(int iTeam) =>
        Show(KQ_Guild.GetLeague(iTeam) == KQ_GuildLeague.Bronze ? Part.league_icon_bronze : Part.league_icon_master);

    private void ShowDemotions(int iCount) =>
        Show([.. Enumerable.Range(0, Math.Min(iCount, MostDemotions)).Select(iPlace => Part.demote_count_1 + iPlace)]);

    private void Offer(bool bSelectable) =>
        GetActiveOBJ(Part.select_box)!.SetActive(m_vSelectCollider.Enabled = bSelectable);

    private void Write(Part ePart, string strKEY, params object[] vValues)
    {
        Show(ePart);
        ResetFormatKEY(GetLabel(ePart), strKEY, vValues);
    }

    private void Show(params Part[] vParts) => Array.ForEach(vParts, ePart => GetActiveOBJ(ePart)?.SetActive(true));
}
