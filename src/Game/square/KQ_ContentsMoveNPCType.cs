namespace Orvane.Game;

/// <summary>People in the town to whom the game can lead the player. <c>count</c> means nobody.</summary>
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
