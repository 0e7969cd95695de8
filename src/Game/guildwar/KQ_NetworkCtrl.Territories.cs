namespace Orvane.Game;

public partial class KQ_NetworkCtrl
{
    /// <summary>
    /// Called when another war has opened, or none is open now. In a plunder, the message also says how long the core
    /// has been standing, and the damage of the players depends on that time.
    /// </summary>
    public virtual void OnCS_TERRITORY_ACK(KQ_Session? vHOST, CS_TERRITORY_ACK vMSG)
    {
        var eState = (KQ_GuildWarState)vMSG.btBattle;
        if (eState == KQ_GuildWarState.Plunder)
            PlunderStage()?.PlunderBuffTimer(vMSG.iGenSecond);

        if (vHOST != null)
            ChangeWar(eState);
    }

    /// <summary>Opens or ends a war. The beginning of a plunder is announced in the chat.</summary>
    private static void ChangeWar(KQ_GuildWarState eState)
    {
        bool bPlunderHasBegun =
            eState == KQ_GuildWarState.Plunder && KQ_AccountCtrl.a_eWarState != KQ_GuildWarState.Plunder;
        if (bPlunderHasBegun)
            KQ_ChatCtrl.SystemNotice(Localization.Get("text_key_ui_change_war_state_plunder"));

        KQ_AccountCtrl.a_eWarState = eState;

        // If the player is in a plunder whose hours are over, this ends it.
        Stage?.OnPlunderSettleTime();
    }

    /// <summary>
    /// Reports in the guild chat what the guild has won in the week's territory war. The rewards arrive by mail.
    /// </summary>
    public virtual void OnCS_TERRITORY_REWARD_ACK(KQ_Session? vHOST, CS_TERRITORYREWARD_ACK vMSG)
    {
        // In spite of its key, this text says that the week's territory war is over.
        AddWarLine(GROUP_TYPE.CHAT_GUILD, "text_key_ui_plunder_end_msg");
        foreach (var (btTerritoryID, iRank) in vMSG.lstTerritory.Zip(vMSG.lstRank))
        {
            var vTerritory = KQ_GuildTerritoryMapData.Find(btTerritoryID);
            if (vTerritory == null || iRank < 1)
                continue;

            if (iRank == 1)
            {
                string strTerritory = Localization.Get(vTerritory.a_strMapNameKEY);
                AddWarLine(GROUP_TYPE.CHAT_GUILD, "text_key_ui_format_plunder_reward_occupation", strTerritory);
            }

            int iFame = KQ_GuildTerritoryRewardData.FameOf(iRank);
            AddWarLine(GROUP_TYPE.CHAT_GUILD, "text_key_ui_format_plunder_reward_fame", iFame);
            KQ_MailMGR.a_inst.a_bNewMail = true;
        }

        Account.ReloadGuild();
    }

    /// <summary>Adds a line about the war to the chat.</summary>
    private static void AddWarLine(GROUP_TYPE eGroup, string strKEY, params object[] vValues) =>
        KQ_ChattingMGR.a_inst.AddChatLog(KQ_ChatInfo.Now(eGroup, SHOW_TYPE.None, Localization.Format(strKEY, vValues)));
}
