namespace Orvane.Game;

public partial class KQ_UIBase
{
    [TextKey] private const string NoReinforceKey = "text_key_ui_format1_reinforce_color0";

    /// <summary>A reinforcement step in the colour of its band, as "+7" or, rounded, as "(+7)".</summary>
    public string ResetReinforceColor(int iReinforce, bool bRound) => KQ_ReinforceData.GetData(iReinforce) is { } vRow
        ? Localization.Format(bRound ? vRow.a_strReinforceFormatKey2 : vRow.a_strReinforceFormatKey1, iReinforce)
        : Localization.Format(NoReinforceKey, 0);
}
