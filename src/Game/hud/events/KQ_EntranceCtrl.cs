namespace Orvane.Game;

public enum KQ_EntranceLabel
{
    ChangeLocalDP,
    EntranceMessage,
}

/// <summary>Message on entering a field. Names the field, its channel and the guild that owns it.</summary>
public class KQ_EntranceCtrl : KQ_SimpleComp
{
    /// <summary>[0] channel number, [1] welcome message. See <see cref="KQ_EntranceLabel"/>.</summary>
    public Label?[]? m_vLabel;

    /// <summary>Removes the message after a while.</summary>
    public KQ_TimerCtrl? m_vDestroyTimer;

    public void ResetCTRL()
    {
        if (Stage?.a_vStageDB?.a_vStageData is not { } vStage)
            return;

        if (KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM) is not { } vRoom)
            return;

        ResetLabel(vStage.a_eType, vStage.a_strNameKey, KQ_TopMenuCtrl.ChannelNumber(vRoom.a_iGroupID));
        m_vDestroyTimer.OrNull()?.ResetTimer();
    }

    /// <summary>Shows the name of the stage that the player has entered, and the number of its channel.</summary>
    /// <param name="strStageName">Text key of the stage's name.</param>
    /// <param name="iLocalNo">Channel number.</param>
    public void ResetLabel(KQ_StageType eType, string? strStageName, int iLocalNo)
    {
        ResetFormatKEY(m_vLabel.At((int)KQ_EntranceLabel.ChangeLocalDP), "text_key_ui_world_local_format", iLocalNo);
        if (m_vLabel.At((int)KQ_EntranceLabel.EntranceMessage) is { } vMessage)
            StageMode.Get(eType).ShowEntranceMessage(vMessage, strStageName, iLocalNo);
    }
}
