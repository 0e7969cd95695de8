namespace Orvane.Game;

/// <summary>The root of the level script's objects that a room shares.</summary>
public class KQ_NetOBJ
{
    public virtual KQ_NetOBJType a_eNetHostTYPE => KQ_NetOBJType.None;
}
