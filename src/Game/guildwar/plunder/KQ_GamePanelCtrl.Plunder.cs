namespace Orvane.Game;

// The board of a plunder.
public partial class KQ_GamePanelCtrl
{
    /// <summary>By <see cref="KQ_PlunderSprite"/>.</summary>
    public Sprite?[]? m_vPlunderSprite;

    /// <summary>By <see cref="KQ_PlunderLabel"/>.</summary>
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

    public Label? a_vPlunderBuff => GetPlunderLabel(KQ_PlunderLabel.plunder_buff);

    public Sprite? GetPlunderSprite(KQ_PlunderSprite eSprite) => m_vPlunderSprite.At((int)eSprite);

    public Label? GetPlunderLabel(KQ_PlunderLabel eLabel) => m_vPlunderLabel.At((int)eLabel);

    internal void ShowPlunderBoard()
    {
        ResetPlunderScoreboard(Account.a_vGuild?.a_iPlunderRank ?? 0, Account.a_vGuild?.a_iPlunderPoint ?? 0);
        Stage.OrNull()?.AllyGuildCoreTimer(KQ_ResMGR.a_inst.a_iMyGuildCoreTime);
        var strGuild = KQ_AccountMGR.a_inst.a_vTerritoryConfig?.a_strPlunderAttackGuild;
        var vName = GetPlunderLabel(KQ_PlunderLabel.plunder_guild_name).OrNull();
        vName?.Owner.SetActive(strGuild != null);
        vName?.Text = strGuild ?? "";
    }

    public virtual void ResetPlunderScoreboard(int iRank, int iPoint)
    {
        GetPlunderSprite(KQ_PlunderSprite.plunder_point_board).OrNull()?.Owner.SetActive(true);
        ResetFormatKEY(GetPlunderLabel(KQ_PlunderLabel.guild_plunder_point), GuildUiHelper.PlainFormatKey, iPoint);
        ResetFormatKEY(
            GetPlunderLabel(KQ_PlunderLabel.guild_plunder_rank),
            "text_key_format_ranking",
            iRank < 1 ? TextFormatter.None : FieldText.Format(iRank)
        );
        ResetFormatKEY(
            GetPlunderLabel(KQ_PlunderLabel.my_key_point),
            GuildUiHelper.PlainFormatKey,
            Account.a_vGuildPersonalInfo.a_iPlunderPoint
        );
    }

    /// <param name="iSecond">How long the own core has stood; below 0, how long until it is back.</param>
    public void ResetCoreTimer(int iSecond)
    {
        GetPlunderSprite(KQ_PlunderSprite.plunder_guild_core).OrNull()?.Owner.SetActive(true);
        Plunder.ShowCoreTime(
            iSecond,
            GetPlunderLabel(KQ_PlunderLabel.guild_core_enable),
            GetPlunderLabel(KQ_PlunderLabel.guild_core_disable)
        );
        var iPeriod = (int)(Plunder.Value(KQ_GuildTerritoryBasicType.GuildCoreAlivePointTime) ?? 0);
        var vNext = GetPlunderLabel(KQ_PlunderLabel.guild_core_alive_point_time).OrNull();
        vNext?.Owner.SetActive(iSecond >= 1 && iPeriod >= 1);
        if (iSecond >= 1 && iPeriod >= 1)
            vNext?.SetNumbers("text_key_plunder_next_point", iPeriod - iSecond % iPeriod);
    }
}
