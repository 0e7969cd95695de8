using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>
/// Row of a side in the plunder popup, with its core and the number of players who fight there. A side is a bronze team
/// or a master guild.
/// </summary>
public class KQ_GuildPlunderItemCtrl : KQ_SimpleComp
{
    /// <summary>Labels, by <see cref="KQ_Label"/>.</summary>
    [Needed]
    public Label[] m_vLabel = [];

    /// <summary>Pictures, by <see cref="KQ_Sprite"/>.</summary>
    [Needed]
    public Sprite[] m_vSprite = [];

    /// <summary>Other parts of the layout, by <see cref="KQ_GameObj"/>.</summary>
    [Needed]
    public SceneObject[] m_vGameObj = [];

    /// <summary>Colours of the background, by <see cref="KQ_Color"/>.</summary>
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

    /// <summary>The guilds of the team, if the side is a bronze team.</summary>
    [NotContent]
    public List<KQ_GuildPlunderDailyRankData>? a_vGuildPlunderDailyRankDATAs { get; set; }

    /// <summary>The guild, if the side is a master guild.</summary>
    [NotContent]
    public KQ_GuildPlunderDailyRankData? a_vGuildPlunderDailyRankData { get; set; }

    /// <summary>Number of the side: the guild's number, or a number that stands for the bronze team.</summary>
    public int a_iGuildNo { get; private set; }

    /// <summary>Number of the bronze team as players see it.</summary>
    private int ShownTeam => KQ_Guild.GetTeam(a_iGuildNo) + 1;

    public Label? GetLabel(KQ_Label eLabel) => m_vLabel.At((int)eLabel);

    public Sprite? GetSprite(KQ_Sprite eSprite) => m_vSprite.At((int)eSprite);

    public SceneObject? GetGameObj(KQ_GameObj eObject) => m_vGameObj.At((int)eObject);

    public Colour GetColor(KQ_Color eColour) => m_vColor.ElementAtOrDefault((int)eColour);

    /// <summary>Shows a bronze team.</summary>
    public void ResetItem(List<KQ_GuildPlunderDailyRankData>? vGuilds, int iTeamNo)
    {
        if (vGuilds == null || iTeamNo == 0)
            return;

        a_vGuildPlunderDailyRankDATAs = vGuilds;
        a_iGuildNo = iTeamNo;
        ShowText(KQ_Label.bronze_team, "text_key_format_team", ShownTeam);
        ShowText(KQ_Label.btn_guild_info_label, "text_key_ui_team_information");
        GetGameObj(KQ_GameObj.btn_information)?.SetActive(true);
        ShowButtons();
    }

    /// <summary>Shows a master guild.</summary>
    public void ResetItem(KQ_GuildPlunderDailyRankData? vGuild)
    {
        if (vGuild == null)
            return;

        a_vGuildPlunderDailyRankData = vGuild;
        a_iGuildNo = vGuild.a_iGuildNo;
        ShowText(KQ_Label.guild_ranking, "text_key_ui_format_ranking", vGuild.a_iLeagueRank);
        ShowText(KQ_Label.guild_level, PlainFormatKey, vGuild.a_iLevel);
        ShowText(KQ_Label.guild_name, PlainFormatKey, vGuild.a_strGuildName);

        // For example: "Points: 120"
        const string CaptionAndValueKey = "text_key_ui_exchange_ratio";
        var vPointsCaption = new LocalizedText("text_key_ui_plunder_point");
        ShowText(KQ_Label.plunder_point, CaptionAndValueKey, vPointsCaption, vGuild.a_iPoint);

        GetSprite(KQ_Sprite.guild_frame)?.Owner.SetActive(true);
        ShowSymbol(vGuild.a_iSymbol, [GetSprite(KQ_Sprite.guild_mark), GetSprite(KQ_Sprite.guild_frame)]);

        // The more marks, the closer the guild is to its relegation.
        GetGameObj(KQ_GameObj.demote_count_1)?.SetActive(vGuild.a_btDemote >= 1);
        GetGameObj(KQ_GameObj.demote_count_2)?.SetActive(vGuild.a_btDemote >= 2);
        GetGameObj(KQ_GameObj.demote_count_3)?.SetActive(vGuild.a_btDemote >= 3);

        ShowButtons();
    }

    /// <summary>Shows the current fight at the side's core.</summary>
    /// <param name="iSecond">
    /// Seconds that the core has been standing. Negative while it is destroyed: at -30, it is back in 30 seconds.
    /// </param>
    public void ResetAddINFO(int iAttackers, int iDefenders, bool bAttacked, int iSecond)
    {
        ShowText(KQ_Label.in_game_member, "text_key_ui_format_plunder_member_count", iAttackers, iDefenders);
        GetSprite(KQ_Sprite.background)?.Colour = GetColor(bAttacked ? KQ_Color.active : KQ_Color.nothing);
        StopCoroutines();
        Start(GuildCoreTimer(iSecond));
    }

    /// <summary>Shows how long the side's core has been standing, and updates this every second.</summary>
    public IEnumerator GuildCoreTimer(int iSecond) =>
        Plunder.CountSeconds(iSecond, iNow =>
            Plunder.ShowCoreTime(iNow, GetLabel(KQ_Label.guild_core_time), GetLabel(KQ_Label.guild_core_time_disable))
        );

    /// <summary>Attacks this side, or defends it if it is the player's own.</summary>
    public void OnButtonStart() =>
        CurrentScreen?.a_vPlunderMgrCTRL.OrNull()?.ItemStartButton(this, a_iGuildNo != Plunder.OwnSide);

    public void OnButtonInformation() => KQ_GuildTeamInfoPopupCtrl.Open(a_vGuildPlunderDailyRankDATAs, ShownTeam);

    /// <summary>
    /// Shows the button to attack or defend the side. It is disabled after the plunder, and if the player is already
    /// fighting there.
    /// </summary>
    public void ShowButtons()
    {
        bool bIsOwnSide = a_iGuildNo == Plunder.OwnSide;
        bool bIsFightingHere = KQ_UIBase.CurrentMode is PlunderMode && Account.a_lPlunderGuildID == a_iGuildNo;
        GetGameObj(KQ_GameObj.btn_start_disable)?.SetActive(bIsFightingHere);
        GetGameObj(KQ_GameObj.btn_start_enable)?.SetActive(!bIsFightingHere && !bIsOwnSide);
        GetGameObj(KQ_GameObj.btn_defend)?.SetActive(!bIsFightingHere && bIsOwnSide);
        GetGameObj(KQ_GameObj.btn_start_enable)?.Get<Button>()?.Usable = Plunder.IsOpen;
        GetGameObj(KQ_GameObj.btn_defend)?.Get<Button>()?.Usable = Plunder.IsOpen;
    }

    private void ShowText(KQ_Label eLabel, string strKEY, params object[] vValues)
    {
        GetLabel(eLabel)?.Owner.SetActive(true);
        ResetFormatKEY(GetLabel(eLabel), strKEY, vValues);
    }
}
