namespace Orvane.Game;

/// <summary>
/// Says that a column contains values of an enumeration. The source tables have their names, and the content build
/// turns them into numbers. If the type of a member is an enumeration, the compiler adds the attribute for its column.
/// Write it for columns that <see cref="KQ_ChartData.Load"/> reads, and for members that are numbers.
/// </summary>
/// <param name="strName">Name of the column. For repeated columns, the name without their number.</param>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true)]
public sealed class EnumColumnAttribute(string strName, Type vType) : Attribute
{
    public string Name => strName;
    public Type Type => vType;

    /// <summary>
    /// True if the game reads the number of the value plus 1. Then 0, as in an empty cell, means that there is none.
    /// </summary>
    public bool IsPlusOne { get; set; }
}
