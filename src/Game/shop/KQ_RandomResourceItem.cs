namespace Orvane.Game;

/// <summary>A resource and its amount that the player has got from a random draw.</summary>
public class KQ_RandomResourceItem
{
    public KQ_ResourceType m_eType = KQ_ResourceType.count;
    public int m_iValue;

    public KQ_ResourceType a_eType => m_eType;
    public int a_iValue => m_iValue;

    public virtual void FromJSON(JsonNode? vData)
    {
        if (vData == null)
            return;

        m_eType = (KQ_ResourceType)KQ_JSONCtrl.GetINT(vData, "Type");
        m_iValue = KQ_JSONCtrl.GetINT(vData, "Value");
    }
}
