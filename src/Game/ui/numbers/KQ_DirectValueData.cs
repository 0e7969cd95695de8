namespace Orvane.Game;

/// <summary>Who has opened a <see cref="KQ_DirectValueCtrl"/>. <see cref="count"/> means any other feature.</summary>
public enum KQ_DirectShowType
{
    Reinforce_Direct,
    count,
}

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
