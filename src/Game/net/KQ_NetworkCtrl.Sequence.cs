namespace Orvane.Game;

// The last known action number of every shared object. Numbers only move forward; nothing is dropped because of them.
public partial class KQ_NetworkCtrl
{
    private static Dictionary<(KQ_NetOBJType, long), int> m_dicNetSEQ => Client.State<SequenceNumbers>();

    /// <summary>A number that has wrapped past the largest still counts as newer.</summary>
    public static void ResetNetSEQ(KQ_NetOBJType eObjTYPE, long lObjID, int iSEQ)
    {
        if (
            eObjTYPE < KQ_NetOBJType.Count
            && (!m_dicNetSEQ.TryGetValue((eObjTYPE, lObjID), out int iKnown) || unchecked(iSEQ - iKnown) > 0)
        )
        {
            m_dicNetSEQ[(eObjTYPE, lObjID)] = iSEQ;
        }
    }

    public static int GetNetSEQ(KQ_NetOBJType eObjTYPE, long lObjID) =>
        m_dicNetSEQ.GetValueOrDefault((eObjTYPE, lObjID));

    public static void ClearNetSEQ() => m_dicNetSEQ.Clear();

    private sealed class SequenceNumbers : Dictionary<(KQ_NetOBJType, long), int>;
}
