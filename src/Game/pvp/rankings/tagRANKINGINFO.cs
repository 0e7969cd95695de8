namespace Orvane.Game;

/// <summary>Entry in the ranking of heroes, items or mercenaries.</summary>
public struct tagRANKINGINFO
{
    /// <summary>The rank, or 0 if there is none.</summary>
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
