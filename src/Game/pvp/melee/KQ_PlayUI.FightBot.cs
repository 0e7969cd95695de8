namespace Orvane.Game;

// The bot that this client plays in a free fight with too few players.
public partial class KQ_PlayUI
{
    public long a_lMeleeBotID => m_lFreeFightBotID;

    public byte a_btMeleeBotTeam => m_btFreeFightBotTeam;

    /// <summary>
    /// Called when the room server has asked this client for a bot. The bot enters the room, at once or when the room's
    /// objects have been loaded.
    /// </summary>
    public virtual void MeleeBotAdd(long lUnitID, byte btTeam)
    {
        m_lFreeFightBotID = lUnitID;
        m_btFreeFightBotTeam = btTeam;
        if (a_bGameStarted && a_bOBJReady)
            BotSendCC_ENTER(EveryoneInRoom);
    }

    /// <summary>Revives this client's bot at its starting place, and ends its killing streak.</summary>
    public void MeleeBotRevival(long lUnitID)
    {
        var vBot = GetBotChar(iIndex: 0).OrNull();
        if (Mode is not FreeFightMode || vBot == null || vBot.m_lUnitID != lUnitID)
            return;

        var vPlace = FindBotPlace(vBot.m_btTEAM);
        if (vPlace == null)
            return;

        // The bot cannot be hurt for a moment after the revival.
        vBot.OnRevival(isPay: false, vPlace.a_vPosition, vPlace.a_vRotation, vCharCtrl: vBot);
        vBot.a_iContinuityKILL = 0;
        SendCC_FREE_FIGHT_DATA(CheckSession(GROUP_TYPE.GAME_ROOM), vBot, EveryoneInRoom);
    }

    /// <summary>Removes the buffs of a player who has left, or forgets this client's bot.</summary>
    public void RemoveFreeFightChar(long lUnitID)
    {
        bool bIsOwnBot = lUnitID == m_lFreeFightBotID;
        if (bIsOwnBot)
        {
            m_vCharacterBOTs = null;
            m_lFreeFightBotID = -1;
            m_btFreeFightBotTeam = byte.MaxValue;
        }

        a_vGamePanel.OrNull()?.RemoveMeleeBuffPlayer(lUnitID);
    }

    /// <summary>Removes this client's bot from the stage.</summary>
    internal void DropFreeFightBot()
    {
        RemoveCHAR(m_lFreeFightBotID, bEnableUI: false);
        RemoveFreeFightChar(m_lFreeFightBotID);
    }
}
