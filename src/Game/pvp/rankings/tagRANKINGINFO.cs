namespace Orvane.Game;

/// <summary>One row of the ranking of characters, of gear or of mercenaries.</summary>
public struct tagRANKINGINFO
{
    /// <summary>0 for somebody who is not ranked.</summary>
    public int m_iRanking;

    public string m_strNickName;
    public byte m_btClassID;
    public long m_lEXP;
    public long m_lCharNo;
    public byte m_btGameDB;
    public byte m_btItemGameDB;
    public int m_iMercenaryPoint;
    public KQ_GearItem? m_vGearITEM;
}
