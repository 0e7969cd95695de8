using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>
/// One side in the plunder popup: a bronze team or a master guild, with its core and who is fighting there.
/// </summary>
public class KQ_GuildPlunderItemCtrl : KQ_SimpleComp
{
    /// <summary>By <see cref="KQ_Label"/>.</summary>
    [Needed]
    public Label[] m_vLabel = [];

    /// <summary>By <see cref="KQ_Sprite"/>.</summary>
    [Needed]
    public Sprite[] m_vSprite = [];

    /// <summary>By <see cref="KQ_GameObj"/>.</summary>
    [Needed]
    public SceneObject[] m_vGameObj = [];

    /// <summary>Of the background, by <see cref="KQ_Color"/>.</summary>
    [Needed]
    public Colour[] m_vColor = [];

    public enum KQ_Label
    {
        guild_ranking,
        guild_level,
        guild_name,
        in_game_member,
        plunder_point,
        guild_core_time,
        guild_core_time_disable,
        bronze_team,
        btn_guild_info_label,
        count,
    }

    public enum KQ_Sprite
    {
        guild_mark,
        guild_frame,
        background,
        guild_core_icon,
        count,
    }

    public enum KQ_GameObj
    {
        btn_information,
        btn_start_enable,
        btn_start_disable,
        demote_count_1,
        demote_count_2,
        demote_count_3,
        btn_defend,
        count,
    }

    public enum KQ_Color
    {
        nothing,
        active,
        count,
    }

    /// <summary>The guilds of a team's row.</summary>
    [NotContent]
    public List<KQ_GuildPlunderDailyRankData>? a_vGuildPlunderDailyRankDATAs { get; set; }

    [NotContent]
    public KQ_GuildPlunderDailyRankData? a_vGuildPlunderDailyRankData { get; set; }

    /// <summary>The side's number.</summary>
    public int a_iGuildNo { get; private set; }

    private int ShownTeam => KQ_Guild.GetTeam(a_iGuildNo) + 1;

    public Label? GetLabel(KQ_Label eLabel) => m_vLabel.At((int)eLabel);

    public Sprite? GetSprite(KQ_Sprite eSprite) => m_vSprite.At((int)eSprite);

    public SceneObject? GetGameObj(KQ_GameObj eObject) => m_vGameObj.At((int)eObject);

    public Colour GetColor(KQ_Color eColour) => m_vColor.ElementAtOrDefault((int)eColour);

    public void ResetItem(List<KQ_GuildPlunderDailyRankData>? vGuilds, int iTeamNo)
    {
        if (vGuilds == null || iTeamNo == 0)
            return;

        (a_vGuildPlunderDailyRankDATAs, a_iGuildNo) = (vGuilds, iTeamNo);
        Write(KQ_Label.bronze_team, "text_key_format_team", ShownTeam);
        Write(KQ_Label.btn_guild_info_label, "text_key_ui_team_information");
        GetGameObj(KQ_GameObj.btn_information)?.SetActive(true);
        OfferStart();
    }

    public void ResetItem(KQ_GuildPlunderDailyRankData? vGuild)
    {
        if (vGuild == null)
            return;

        (a_vGuildPlunderDailyRankData, a_iGuildNo) = (vGuild, vGuild.a_iGuildNo);
        Write(KQ_Label.guild_ranking, "text_key_ui_format_ranking", vGuild.a_iLeagueRank);
        Write(KQ_Label.guild_level, PlainFormatKey, vGuild.a_iLevel);
        Write(KQ_Label.guild_name, PlainFormatKey, vGuild.a_strGuildName);
        Write(
            KQ_Label.plunder_point,
            "text_key_ui_exchange_ratio",
            new LocalizedText("text_key_ui_plunder_point"),
            vGuild.a_iPoint
        );
        GetSprite(KQ_Sprite.guild_frame)?.Owner.SetActive(true);
        DrawSymbol(vGuild.a_iSymbol, [GetSprite(KQ_Sprite.guild_mark), GetSprite(KQ_Sprite.guild_frame)]);
        for (var eMark = KQ_GameObj.demote_count_1; eMark <= KQ_GameObj.demote_count_3; eMark++)
            GetGameObj(eMark)?.SetActive(eMark - KQ_GameObj.demote_count_1 < vGuild.a_btDemote);

        OfferStart();
    }

    public void ResetAddINFO(int iAttackers, int iDefenders, bool bAttacked, int iSecond)
    {
        Write(KQ_Label.in_game_member, "text_key_ui_format_plunder_member_count", iAttackers, iDefenders);
        GetSprite(KQ_Sprite.background)?.Colour = GetColor(bAttacked ? KQ_Color.active : KQ_Color.nothing);
        StopCoroutines();
        Start(GuildCoreTimer(iSecond));
    }

    public IEnumerator GuildCoreTimer(int iSecond) =>
        Plunder.Count(iSecond, iNow =>
            Plunder.ShowCoreTime(iNow, GetLabel(KQ_Label.guild_core_time), GetLabel(KQ_Label.guild_core_time_disable))
        );

    public void OnButtonStart() =>
        CurrentScreen?.a_vPlunderMgrCTRL.OrNull()?.ItemStartButton(this, a_iGuildNo != Plunder.OwnSide);

    public void OnButtonInformation() => KQ_GuildTeamInfoPopupCtrl.Open(a_vGuildPlunderDailyRankDATAs, ShownTeam);

    private void OfferStart()
    {
        var bHere = KQ_UIBase.CurrentMode is PlunderMode && Account.a_lPlunderGuildID == a_iGuildNo;
        GetGameObj(KQ_GameObj.btn_start_disable)?.SetActive(bHere);
        GetGameObj(KQ_GameObj.btn_start_enable)?.SetActive(!bHere && a_iGuildNo != Plunder.OwnSide);
        GetGameObj(KQ_GameObj.btn_defend)?.SetActive(!bHere && a_iGuildNo == Plunder.OwnSide);
    }

    private void Write(KQ_Label eLabel, string strKEY, params object[] vValues)
    {
        GetLabel(eLabel)?.Owner.SetActive(true);
        ResetFormatKEY(GetLabel(eLabel), strKEY, vValues);
    }
}
