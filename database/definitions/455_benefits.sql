-- Filings for benefits, premium discounts and single employees, and sick notes from the office. They hold pay and illnesses.

EXEC AddForm 'frmCSSZNemPri', 'ČSSZ - Příloha k žádosti o dávku nemocenského pojištění', 'Annexes to claims for sickness benefits', 'MZDL', 3, @data='dstNEMPRI'
EXEC AddForm 'frmCSSZNemPri25', 'ČSSZ - Oznámení zaměstnavatele o žádosti zaměstnance o dávku', 'Notices of claims for benefits', 'MZDL', 3, @data='dstNEMPRI25'
EXEC AddForm 'frmCSSZHZUPN', 'Hlášení zaměstnavatele o ukončení pracovní neschopnosti', 'Ends of incapacities', 'MZDL', 3, @data='dstHZUPN'
EXEC AddForm 'frmCSSZOZUSPOJ', 'Oznámení záměru uplatňovat slevu na pojistném na zaměstnance', 'Notices of premium discounts', 'MZDL', 3, @data='dstOZUSPOJ'
EXEC AddForm 'frmCSSZDZDPN', 'ČSSZ - E-nechopenky', 'Sick notes from the office', 'MZDL', 3, @data='dstDZDPN'
EXEC AddForm 'frmCSSZOstatniXML', 'Podklady pro ePodaní', 'Requests kept as records', 'MZDL', 3, @data='dstOstatniXML'
EXEC AddForm 'frmCSSZDalsiXML', 'Podklady pro ePodaní', 'Forms about single employees', 'MZDL', 3
GO
EXEC AddFormCall 'KDD', 'frmOsobaRodPris' -- a child or somebody cared for
GO
EXEC AddAction 'actCSSZDZDPN', 'ČSSZ - e-&neschopenky', 'Sick &notes from the office', @type=5, @extInfo='frmCSSZDZDPN', @menu='actExportsMenu', @rights=3
EXEC AddAction 'actCSSZNemPri25', 'ČSSZ - oznámení o &žádosti o dávku', 'Notices of claims for &benefits', @type=5, @extInfo='frmCSSZNemPri25', @menu='actExportsMenu', @rights=3
EXEC AddAction 'actCSSZNemPri', 'ČSSZ - příloh&a k žádosti o dávku (do 2024)', 'Anne&xes to claims for benefits (until 2024)', @type=5, @extInfo='frmCSSZNemPri', @menu='actExportsMenu', @rights=3
EXEC AddAction 'actCSSZHZUPN', 'ČSSZ - u&končení pracovní neschopnosti', 'En&ds of incapacities', @type=5, @extInfo='frmCSSZHZUPN', @menu='actExportsMenu', @rights=3
EXEC AddAction 'actCSSZOZUSPOJ', 'ČSSZ - z&áměr uplatňovat slevu na pojistném', 'Notices of premium disco&unts', @type=5, @extInfo='frmCSSZOZUSPOJ', @menu='actExportsMenu', @rights=3
EXEC AddAction 'actCSSZOstatniXML', 'ČSSZ - os&tatní podání', 'Requests &kept as records', @type=5, @extInfo='frmCSSZOstatniXML', @menu='actExportsMenu', @rights=3
EXEC AddAction 'actCSSZDalsiXML', 'ČSSZ - další &formuláře XML', '&Forms about single employees', @type=5, @extInfo='frmCSSZDalsiXML', @menu='actExportsMenu', @rights=3
GO
