namespace Orvane.Game;

// The bot with which a client fills up a free fight.
public partial class KQ_PlayUI
{
    public long a_lMeleeBotID => m_lFreeFightBotID;

    public byte a_btMeleeBotTeam => m_btFreeFightBotTeam;

    /// <summary>While the room's objects are awaited, their arrival announces it.</summary>
    public virtual void MeleeBotAdd(long lUnitID, byte btTeam)
    {
        (m_lFreeFightBotID, m_btFreeFightBotTeam) = (lUnitID, btTeam);
        if (a_bGameStarted && a_bOBJReady)
            BotSendCC_ENTER(EveryoneInRoom);
    }

    public void MeleeBotRevival(long lUnitID)
    {
        if (
            Mode is not FreeFightMode
            || GetBotChar(0).OrNull() is not { } vBot
            || vBot.m_lUnitID != lUnitID
            || Row?.a_vStageBotData?.ElementAtOrDefault(vBot.m_btTEAM) is not { } vPlace
        )
        {
            return;
        }

        vBot.OnRevival(false, vPlace.a_vPosition, vPlace.a_vRotation, vBot);
        vBot.a_iContinuityKILL = 0;
        SendCC_FREE_FIGHT_DATA(CheckSession(GROUP_TYPE.GAME_ROOM), vBot, EveryoneInRoom);
    }

    public void RemoveFreeFightChar(long lUnitID)
    {
        if (lUnitID == m_lFreeFightBotID)
            (m_vCharacterBOTs, m_lFreeFightBotID, m_btFreeFightBotTeam) = (null, -1, byte.MaxValue);

        a_vGamePanel.OrNull()?.RemoveMeleeBuffPlayer(lUnitID);
    }

    internal void DropFreeFightBot()
    {
        RemoveCHAR(m_lFreeFightBotID, false);
        RemoveFreeFightChar(m_lFreeFightBotID);
    }
}
