namespace Orvane.Game;

/// <summary>The people of the town that a link can send the player to.</summary>
public enum KQ_ContentsMoveNPCType
{
    dayli = 0,
    adventure = 1,
    guild = 2,
    kaya = 3,
    arena = 4,
    battlefield = 5,
    raid = 6,
    valor = 7,
    count = 8,
}
