namespace Orvane.Game;

// Scoreboard of a plunder.
public partial class KQ_GamePanelCtrl
{
    /// <summary>Parts of the scoreboard, by <see cref="KQ_PlunderSprite"/>.</summary>
    public Sprite?[]? m_vPlunderSprite;

    /// <summary>Labels of the scoreboard, by <see cref="KQ_PlunderLabel"/>.</summary>
    public Label?[]? m_vPlunderLabel;

    public enum KQ_PlunderSprite
    {
        plunder_point_board,
        plunder_guild_core,
        count,
    }

    public enum KQ_PlunderLabel
    {
        guild_plunder_point,
        guild_plunder_rank,
        my_key_point,
        plunder_guild_name,
        plunder_buff,
        guild_core_enable,
        guild_core_disable,
        guild_core_alive_point_time,
        count,
    }

    /// <summary>Says how much damage has been raised, or when the core appears again.</summary>
    public Label? a_vPlunderBuff => GetPlunderLabel(KQ_PlunderLabel.plunder_buff);

    public Sprite? GetPlunderSprite(KQ_PlunderSprite eSprite) => m_vPlunderSprite.At((int)eSprite);

    public Label? GetPlunderLabel(KQ_PlunderLabel eLabel) => m_vPlunderLabel.At((int)eLabel);

    /// <summary>Shows the scoreboard at the start of a plunder, with the name of the side whose core this is.</summary>
    internal void ShowPlunderBoard()
    {
        var vGuild = Account.a_vGuild;
        ResetPlunderScoreboard(vGuild?.a_iPlunderRank ?? 0, vGuild?.a_iPlunderPoint ?? 0);
        Stage.OrNull()?.AllyGuildCoreTimer(KQ_ResMGR.a_inst.a_iMyGuildCoreTime);

        string? strCoreOwner = KQ_AccountMGR.a_inst.a_vTerritoryConfig?.a_strPlunderAttackGuild;
        var vName = GetPlunderLabel(KQ_PlunderLabel.plunder_guild_name).OrNull();
        vName?.Owner.SetActive(strCoreOwner != null);
        vName?.Text = strCoreOwner ?? "";
    }

    /// <summary>Shows the rank and points of the player's guild, and the player's own plunder points.</summary>
    public virtual void ResetPlunderScoreboard(int iRank, int iPoint)
    {
        GetPlunderSprite(KQ_PlunderSprite.plunder_point_board).OrNull()?.Owner.SetActive(true);
        ResetFormatKEY(GetPlunderLabel(KQ_PlunderLabel.guild_plunder_point), GuildUiHelper.PlainFormatKey, iPoint);

        var vRankLabel = GetPlunderLabel(KQ_PlunderLabel.guild_plunder_rank);
        bool bHasRank = iRank >= 1;
        if (bHasRank)
            ResetFormatKEY(vRankLabel, "text_key_format_ranking", FieldText.Format(iRank));
        else
            ResetFormatKEY(vRankLabel, GuildUiHelper.PlainFormatKey, TextFormatter.NoValue);

        // These are the points that the player can exchange for keys.
        ResetFormatKEY(
            GetPlunderLabel(KQ_PlunderLabel.my_key_point),
            GuildUiHelper.PlainFormatKey,
            Account.a_vGuildPersonalInfo.a_iPlunderPoint
        );
    }

    /// <summary>
    /// Shows how long the core of the player's own side has been standing, and when it brings the next point.
    /// </summary>
    /// <param name="iSecond">
    /// Seconds that the core has been standing. Negative while it is destroyed: at -30, it is back in 30 seconds.
    /// </param>
    public void ResetCoreTimer(int iSecond)
    {
        GetPlunderSprite(KQ_PlunderSprite.plunder_guild_core).OrNull()?.Owner.SetActive(true);
        Plunder.ShowCoreTime(
            iSecond,
            GetPlunderLabel(KQ_PlunderLabel.guild_core_enable),
            GetPlunderLabel(KQ_PlunderLabel.guild_core_disable)
        );

        bool bIsStanding = iSecond >= 1;
        int iSecondsPerPoint = (int)(Plunder.FindValue(KQ_GuildTerritoryBasicType.GuildCoreAlivePointTime) ?? 0);
        bool bBringsPoints = bIsStanding && iSecondsPerPoint >= 1;
        var vNextPoint = GetPlunderLabel(KQ_PlunderLabel.guild_core_alive_point_time).OrNull();
        vNextPoint?.Owner.SetActive(bBringsPoints);
        if (bBringsPoints)
            NumberText.Show(vNextPoint, iSecondsPerPoint - iSecond % iSecondsPerPoint);
    }
}
