namespace Orvane.Game;

public partial class KQ_NetworkCtrl
{
    public virtual void OnCS_TERRITORY_ACK(KQ_Session? vHOST, CS_TERRITORY_ACK vMSG)
    {
        var eState = (KQ_GuildWarState)vMSG.btBattle;
        if (eState == KQ_GuildWarState.Plunder)
            PlunderStage()?.PlunderBuffTimer(vMSG.iGenSecond);
        if (vHOST == null)
            return;

        var bChanged = eState != KQ_AccountCtrl.a_eWarState;
        if (bChanged && eState == KQ_GuildWarState.Plunder)
            AddWarLine(GROUP_TYPE.COUNT, "text_key_ui_change_war_state_plunder");
        KQ_AccountCtrl.a_eWarState = eState;
        Stage?.OnPlunderSettleTime();
    }

    public virtual void OnCS_TERRITORY_REWARD_ACK(KQ_Session? vHOST, CS_TERRITORYREWARD_ACK vMSG)
    {
        AddWarLine(GROUP_TYPE.CHAT_GUILD, "text_key_ui_plunder_end_msg");
        foreach (var (btLand, iRank) in vMSG.lstTerritory.Zip(vMSG.lstRank))
        {
            if (KQ_GuildTerritoryMapData.Find(btLand) is not { } vLand || iRank < 1)
                continue;

            if (iRank == 1)
            {
                AddWarLine(
                    GROUP_TYPE.CHAT_GUILD,
                    "text_key_ui_format_plunder_reward_occupation",
                    Localization.Get(vLand.a_strMapNameKEY)
                );
            }
            AddWarLine(
                GROUP_TYPE.CHAT_GUILD,
                "text_key_ui_format_plunder_reward_fame",
                KQ_GuildTerritoryRewardData.FameOf(iRank)
            );
            KQ_MailMGR.a_inst.a_bNewMail = true;
        }

        Account.RenewGuild();
    }

    private static void AddWarLine(GROUP_TYPE eGroup, string strKEY, params object[] vValues) =>
        KQ_ChattingMGR.a_inst.AddChatLog(KQ_ChatInfo.Now(eGroup, SHOW_TYPE.None, Localization.Format(strKEY, vValues)));
}
