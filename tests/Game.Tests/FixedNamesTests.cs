using System.Reflection;

namespace Orvane.Game.Tests;

public sealed class FixedNamesTests
{
    /// <summary>
    /// Layouts and stored data, for example, refer to types and members by their names. src/fixed-names.txt lists them.
    /// </summary>
    [Fact]
    public void Names_that_are_used_outside_of_this_code_still_exist()
    {
        var missing = FindMissingNames();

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

    /// <summary>Returns the types and members that are in the list, but no longer in the code.</summary>
    private static List<string> FindMissingNames()
    {
        var existingTypes = new[] { typeof(GameAssembly), typeof(Protocol) }
            .SelectMany(project => project.Assembly.GetTypes())
            .Append(typeof(Component))
            .ToLookup(NameInList);

        var missing = new List<string>();
        foreach (var (typeName, memberNames) in ReadFixedNames())
        {
            if (!existingTypes.Contains(typeName))
            {
                missing.Add(typeName);
                continue;
            }

            var existingMembers = existingTypes[typeName].SelectMany(MembersOf);
            missing.AddRange(memberNames.Except(existingMembers).Select(name => $"{typeName}.{name}"));
        }

        return missing;
    }

    /// <summary>
    /// Reads the list of fixed names. It has a line for each type, followed by indented lines with the type's members.
    /// </summary>
    private static List<(string TypeName, List<string> MemberNames)> ReadFixedNames()
    {
        var types = new List<(string TypeName, List<string> MemberNames)>();
        foreach (string line in File.ReadLines(Path.Combine(Repository.Root, "src", "fixed-names.txt")))
        {
            if (line.StartsWith('#') || line == "")
                continue;

            // Members that are marked as unused must exist as well.
            string[] words = line.Replace("unused:", "").Split(' ', StringSplitOptions.RemoveEmptyEntries);
            if (line.StartsWith(' '))
                types[^1].MemberNames.AddRange(words);
            else
                types.Add((words[0], []));
        }

        return types;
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
