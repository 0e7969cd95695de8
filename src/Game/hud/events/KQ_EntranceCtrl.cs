namespace Orvane.Game;

public enum KQ_EntranceLabel
{
    ChangeLocalDP,
    EntranceMessage,
}

/// <summary>The label that greets a player who enters a field: which room it is, and whose land.</summary>
public class KQ_EntranceCtrl : KQ_SimpleComp
{
    /// <summary>In the order of <see cref="KQ_EntranceLabel"/>.</summary>
    public Label?[]? m_vLabel;

    /// <summary>Takes the label away.</summary>
    public KQ_TimerCtrl? m_vDestroyTimer;

    public void ResetCTRL()
    {
        if (Screen is not KQ_PlayUI { a_vStageDB.a_vStageData: { } vStage }
            || KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM) is not { } vRoom)
            return;

        ResetLabel(vStage.a_eType, vStage.a_strNameKey, vRoom.a_iGroupID % KQ_TopMenuCtrl.RoomsOfGroup);
        m_vDestroyTimer.OrNone()?.ResetTimer();
    }

    /// <param name="strStageName">The key of the stage's name.</param>
    public void ResetLabel(KQ_StageType eType, string? strStageName, int iLocalNo)
    {
        ResetFormatKEY(m_vLabel.At((int)KQ_EntranceLabel.ChangeLocalDP), "text_key_ui_world_local_format", iLocalNo);
        var vLine = m_vLabel.At((int)KQ_EntranceLabel.EntranceMessage);
        if (StageMode.Of(eType) is not TrialMode || !TrialMode.Greet(vLine, strStageName, iLocalNo))
            vLine.OrNone()?.SetFormat("text_key_ui_entrance_msg", new LocalText(strStageName), iLocalNo);
    }
}
