namespace Orvane.Engine;

/// <summary>Gives the controls of its object another turn than reading order would: the frame begins with those below zero.</summary>
public sealed class FocusTurn : Component
{
    public int Turn { get; set; } = -1;
}
