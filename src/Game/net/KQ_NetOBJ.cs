namespace Orvane.Game;

/// <summary>Base class of the triggers and actions in the level script that all clients of a room share.</summary>
public class KQ_NetOBJ
{
    public virtual KQ_NetOBJType a_eNetHostTYPE => KQ_NetOBJType.None;
}
