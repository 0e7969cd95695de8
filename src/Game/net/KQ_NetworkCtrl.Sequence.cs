namespace Orvane.Game;

// Numbers of the actions of shared objects. Each action of an object has a higher number than the one before. No action
// is dropped because of its number.
public partial class KQ_NetworkCtrl
{
    /// <summary>Highest known number, by kind and id of the object.</summary>
    private static Dictionary<(KQ_NetOBJType, long), int> m_dicNetSEQ => Client.State<SequenceNumbers>();

    /// <summary>
    /// Notes the number of an action, if it is higher than the known one. After the highest possible number, counting
    /// goes on with the lowest one.
    /// </summary>
    public static void ResetNetSEQ(KQ_NetOBJType eObjTYPE, long lObjID, int iSEQ)
    {
        if (eObjTYPE >= KQ_NetOBJType.Count)
            return;

        // The difference is also right if the new number has wrapped around.
        var isKnown = m_dicNetSEQ.TryGetValue((eObjTYPE, lObjID), out int iKnown);
        if (!isKnown || unchecked(iSEQ - iKnown) > 0)
            m_dicNetSEQ[(eObjTYPE, lObjID)] = iSEQ;
    }

    public static int GetNetSEQ(KQ_NetOBJType eObjTYPE, long lObjID) =>
        m_dicNetSEQ.GetValueOrDefault((eObjTYPE, lObjID));

    public static void ClearNetSEQ() => m_dicNetSEQ.Clear();

    private sealed class SequenceNumbers : Dictionary<(KQ_NetOBJType, long), int>;
}
