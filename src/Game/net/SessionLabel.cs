namespace Orvane.Game;

/// <summary>Keeps the label beside it saying whether one of the three sessions is connected.</summary>
public class SessionLabel : KQ_Component
{
    /// <summary>The session.</summary>
    public GROUP_TYPE m_eType;

    /// <summary>What the player calls it; "{0}" stands for its state.</summary>
    [TextKey] public string m_strNameKEY = "";

    [TextKey] private const string OnlineKEY = "text_key_ui_session_online";
    [TextKey] private const string ConnectingKEY = "text_key_ui_session_connecting";
    [TextKey] private const string OfflineKEY = "text_key_ui_session_offline";
    [TextKey] private const string NoGuildKEY = "text_key_ui_session_no_guild";

    private (string State, string Language) m_vShown;

    protected override void OnFrame()
    {
        base.OnFrame();
        var strState = KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(m_eType) switch
        {
            { a_bReady: true } => OnlineKEY,
            { a_bConnect: true } => ConnectingKEY,
            KQ_GuildSession when KQ_GlobalChartMGR.a_inst.a_vAccountCtrl.a_vGuild == null => NoGuildKEY,
            _ => OfflineKEY,
        };
        if (m_vShown != (strState, Localization.Language))
        {
            m_vShown = (strState, Localization.Language);
            Owner.Get<Label>().OrLogged(this)?.Text = Localization.Format(m_strNameKEY, Localization.Get(strState));
        }
    }
}
