#!/usr/bin/env perl
# check_awaits.pl FOLDER …: finds the awaits that gcc 12 compiles wrongly, which engine/time/task.h lists. It destroys the
# temporaries twice, loses its way in a condition, and evaluates what stands behind "&&" whatever stands before it.
use strict;
use warnings;
use File::Find;

my $faults = 0;
find(sub { check($File::Find::name) if /\.(cpp|h)$/ }, @ARGV);
die "gcc 12 would compile this wrongly: give it a name on the line before (src/engine/time/task.h)\n" if $faults;

sub check {
    my ($path) = @_;
    open(my $file, '<', $_) or die "$path: $!";
    my $text = do { local $/; <$file> };
    $text =~ s{//[^\n]*}{}g;

    while ($text =~ /\b(?:if|while|switch)\s*(?<condition>\((?:[^()]++|(?&condition))*\))/g) {
        my ($condition, $line) = ($+{condition}, 1 + (substr($text, 0, $-[0]) =~ tr/\n//));
        next unless $condition =~ /\bco_await\b/;
        warn "$path:$line: a condition awaits\n";
        ++$faults;
    }
    while ($text =~ /\bco_return\b[^;{}]*?(?:&&|\|\||\?)[^;{}]*?\bco_await\b/g) {
        my $line = 1 + (substr($text, 0, $-[0]) =~ tr/\n//);
        warn "$path:$line: co_return awaits behind a condition\n";
        ++$faults;
    }
    while ($text =~ /co_await\b[^;(){}]*(?<arguments>\((?:[^()]++|(?&arguments))*\))/g) {
        my ($arguments, $line) = ($+{arguments}, 1 + (substr($text, 0, $-[0]) =~ tr/\n//));
        my $fault;
        while ($arguments =~ /[(,=\s]\[([^\[\]]+)\]\s*(?:\(|\{|mutable)/g) {
            $fault = "a lambda that captures by value" if grep { !/^\s*(&.*|this)\s*$/s } split(/,/, $1);
        }
        # Braces after a name, a comma or a parenthesis, unless there are only numbers in them.
        $arguments =~ s/\b(?:mutable|else|do|try|const)\s*\{/;/g;
        $fault = "a record in braces" if $arguments =~ /(?:[(,]\s*|\w)\{(?![-\d.f,\s]*\})/;
        next unless $fault;
        warn "$path:$line: $fault inside a co_await expression\n";
        ++$faults;
    }
}
