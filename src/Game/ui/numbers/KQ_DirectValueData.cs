namespace Orvane.Game;

/// <summary>Whether a value has become higher or lower.</summary>
public enum KQ_UserUpDownColorType
{
    up,
    down,
    same,
}

/// <summary>A value before and after a change, and the text key of its name.</summary>
public class KQ_DirectValueData
{
    public string m_strKey = "";
    public long m_lBeforeValue;
    public long m_lAfterValue;

    public string a_strKey
    {
        get => m_strKey;
        set => m_strKey = value;
    }

    public long a_lBeforeValue
    {
        get => m_lBeforeValue;
        set => m_lBeforeValue = value;
    }

    public long a_lAfterValue
    {
        get => m_lAfterValue;
        set => m_lAfterValue = value;
    }
}
