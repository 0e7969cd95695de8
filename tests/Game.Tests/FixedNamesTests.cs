using System.Reflection;

namespace Orvane.Game.Tests;

public sealed class FixedNamesTests
{
    [Fact]
    public void Names_that_are_used_outside_of_this_code_still_exist()
    {
        var types = new[] { typeof(GameAssembly), typeof(Protocol) }
            .SelectMany(project => project.Assembly.GetTypes())
            .ToLookup(NameInList);
        var missing = new List<string>();
        string typeName = "";
        HashSet<string> memberNames = [];

        // The list has a line for each type, followed by indented lines with the names of its members. Members that are
        // marked as unused must exist as well.
        foreach (string line in File.ReadLines(Path.Combine(Repository.Root, "src", "fixed-names.txt")))
        {
            if (line.StartsWith('#') || line == "")
                continue;

            string[] words = line.Replace("unused:", "").Split(' ', StringSplitOptions.RemoveEmptyEntries);
            if (line.StartsWith(' '))
            {
                // If the type itself is missing, its members are not reported.
                var missingMembers = words.Where(name => types.Contains(typeName) && !memberNames.Contains(name));
                missing.AddRange(missingMembers.Select(name => $"{typeName}.{name}"));
                continue;
            }

            typeName = words[0];
            memberNames = [.. types[typeName].SelectMany(MembersOf)];
            if (!types.Contains(typeName))
                missing.Add(typeName);
        }

        Assert.True(
            missing.Count == 0,
            $"""
            These names are missing in src/Game or src/Wire:

            {string.Join('\n', missing)}

            They are used outside of this code, so they must exist even if nothing here uses them. Restore what was
            renamed or deleted ("git log -S NAME" finds the commit). Only if a member has moved to another class, or if
            the list marks the class as (free), change src/fixed-names.txt instead.
            """
        );
    }

    /// <summary>
    /// Returns the name of a type without its namespace. A type inside a class has the name of the class before it.
    /// </summary>
    private static string NameInList(Type type)
    {
        string name = type.Name.Split('`')[0];
        return type.DeclaringType is { } outer ? $"{NameInList(outer)}.{name}" : name;
    }

    /// <summary>Returns the names of all members, also of private ones in base classes.</summary>
    private static IEnumerable<string> MembersOf(Type type)
    {
        const BindingFlags declared =
            BindingFlags.Instance
            | BindingFlags.Static
            | BindingFlags.Public
            | BindingFlags.NonPublic
            | BindingFlags.DeclaredOnly;
        var inherited = type.BaseType == null ? [] : MembersOf(type.BaseType);
        return type.GetMembers(declared).Select(member => member.Name).Concat(inherited);
    }
}
